/*
 * Checks two conditions for a usable installer: the client copy is complete and names its backend,
 * and version numbers rise with the build time. The first test adds files to one folder step by
 * step, so each call meets the next failure until the last one passes.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { antesDeEmpaquetar } from './antesDeEmpaquetar.ts'
import { versionDelInstalador } from './versionDelInstalador.ts'

test('no installer leaves without a client that finds its backend', () => {
  const carpeta = mkdtempSync(join(tmpdir(), 'tavrix-empaque-'))
  const registro = vi.spyOn(console, 'log').mockReturnValue()
  try {
    expect(() => antesDeEmpaquetar(carpeta)).toThrow('start page is missing')
    writeFileSync(join(carpeta, 'index.html'), '')
    expect(() => antesDeEmpaquetar(carpeta)).toThrow('production settings')
    mkdirSync(join(carpeta, 'assets'))
    writeFileSync(join(carpeta, 'assets', 'a.js'), '""')
    // The suffix in a stylesheet must not count, as only `.js` files are searched.
    writeFileSync(join(carpeta, 'assets', 'a.css'), '.supabase.co')
    expect(() => antesDeEmpaquetar(carpeta)).toThrow('production settings')
    writeFileSync(join(carpeta, 'assets', 'b.js'), '"https://x.supabase.co"')
    antesDeEmpaquetar(carpeta)
    // Two scripts, since the stylesheet is left out, and zero minutes because the start page was
    // written just now.
    expect(registro).toHaveBeenCalledWith('[caja] Copia local del POS: 2 guiones, de hace 0 min.')
  } finally {
    registro.mockRestore()
    rmSync(carpeta, { recursive: true })
  }
})

test('each installer is newer than those before it, in numbers that Windows takes', () => {
  // Each step crosses a border: a minute, nearly a day, a month, a year. From 2027.102.2359 to
  // 2027.201.0 the last part falls while the middle one rises.
  const horas = [
    '2027-01-02T00:05',
    '2027-01-02T00:06',
    '2027-01-02T23:59',
    '2027-02-01T00:00',
    '2028-01-01T00:00',
  ]
  const versiones = horas.map((hora) =>
    versionDelInstalador(new Date(`${hora}Z`))
      .split('.')
      .map(Number),
  )
  expect(versiones.slice(0, 2)).toEqual([
    [2027, 102, 5],
    [2027, 102, 6],
  ])
  // Every part is below 65536, so together they make one number to compare.
  const pesos = [[1, 0, 3], ...versiones].map(([a = 0, b = 0, c = 0]) => a * 2 ** 32 + b * 2 ** 16 + c)
  expect(pesos).toEqual(pesos.toSorted((una, otra) => una - otra))
  // Sorting alone would let equal versions through; the set shows that no two are the same.
  expect(new Set(pesos).size).toBe(pesos.length)
  expect(Math.max(...versiones.flat())).toBeLessThan(65_536)
})
