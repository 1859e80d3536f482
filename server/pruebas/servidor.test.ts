/*
 * Starts a test server on a throwaway project with a faulty migration, then checks the error and
 * what remains on disk.
 */
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { abrirServidorDePrueba } from './servidor.ts'

test('a broken migration is told at once, and leaves nothing behind', async () => {
  const casa = await mkdtemp(join(tmpdir(), 'tavrix-'))
  await mkdir(join(casa, 'proyecto/migrations'), { recursive: true })
  await writeFile(join(casa, 'proyecto/migrations/1_rota.sql'), 'create table a (id int); selec 1;')
  // The helper's `tmpdir()` now gives `casa`, so a data folder left behind would be listed beside
  // `proyecto`.
  vi.stubEnv('TMPDIR', casa)
  await expect(abrirServidorDePrueba(join(casa, 'proyecto'))).rejects.toThrow('1_rota.sql, line 1')
  expect(await readdir(casa)).toEqual(['proyecto'])
  vi.unstubAllEnvs()
  await rm(casa, { recursive: true })
})
