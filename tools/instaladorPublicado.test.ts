import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { instaladorPublicado } from './instaladorPublicado.ts'

test('the download page tells of the file that registers are offered, and of none when there is none', () => {
  const carpeta = mkdtempSync(join(tmpdir(), 'tavrix-descargas-'))
  onTestFinished(() => rmSync(carpeta, { recursive: true }))
  expect(instaladorPublicado(carpeta)).toBe('')

  writeFileSync(join(carpeta, 'Tavrix-Caja-Setup-1.0.2.exe'), 'la anterior')
  writeFileSync(
    join(carpeta, 'latest.yml'),
    `version: 1.0.3
files:
  - url: Tavrix-Caja-Setup-1.0.3.exe
    sha512: q83v
    size: 3
path: Tavrix-Caja-Setup-1.0.3.exe
sha512: q83v
releaseDate: '2026-11-03T18:00:00.000Z'
`,
  )
  expect(instaladorPublicado(carpeta)).toBe('')

  writeFileSync(join(carpeta, 'Tavrix-Caja-Setup-1.0.3.exe'), 'abc')
  expect(JSON.parse(instaladorPublicado(carpeta))).toEqual({
    version: '1.0.3',
    archivo: 'Tavrix-Caja-Setup-1.0.3.exe',
    bytes: 3,
    sha256: 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
  })
})
