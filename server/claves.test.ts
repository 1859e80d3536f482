/*
 * Makes a key file, takes integraciones out of it, and checks that the next reading adds that key,
 * keeps the others and stores the result.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { leerOCrearClaves } from './claves.ts'

test('keys that an older version has made stay, and get what they lack', async () => {
  const carpeta = await mkdtemp(join(tmpdir(), 'tavrix-'))
  const archivo = join(carpeta, 'claves.json')
  const { integraciones: _, ...viejas } = await leerOCrearClaves(carpeta)
  await writeFile(archivo, JSON.stringify(viejas))
  const claves = await leerOCrearClaves(carpeta)
  expect(claves).toEqual({ ...viejas, integraciones: expect.any(String) })
  // Another reading must give the same key: a fresh one could not decrypt what the last had
  // encrypted.
  expect(await leerOCrearClaves(carpeta)).toEqual(claves)
  expect(JSON.parse(await readFile(archivo, 'utf8'))).toEqual(claves)
  await rm(carpeta, { recursive: true })
})
