import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { antesDeEmpaquetar } from './antesDeEmpaquetar.ts'

test('no installer leaves without a client that finds its backend', () => {
  const carpeta = mkdtempSync(join(tmpdir(), 'tavrix-empaque-'))
  const registro = vi.spyOn(console, 'log').mockReturnValue()
  try {
    expect(() => antesDeEmpaquetar(carpeta)).toThrow('start page is missing')
    writeFileSync(join(carpeta, 'index.html'), '')
    expect(() => antesDeEmpaquetar(carpeta)).toThrow('production settings')
    mkdirSync(join(carpeta, 'assets'))
    writeFileSync(join(carpeta, 'assets', 'a.js'), '""')
    writeFileSync(join(carpeta, 'assets', 'a.css'), '.supabase.co')
    expect(() => antesDeEmpaquetar(carpeta)).toThrow('production settings')
    writeFileSync(join(carpeta, 'assets', 'b.js'), '"https://x.supabase.co"')
    antesDeEmpaquetar(carpeta)
    expect(registro).toHaveBeenCalledWith('[caja] Copia local del POS: 2 guiones, de hace 0 min.')
  } finally {
    registro.mockRestore()
    rmSync(carpeta, { recursive: true })
  }
})
