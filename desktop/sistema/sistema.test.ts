/*
 * Runs both helpers against the real system, with real child processes and a folder under the
 * temporary directory, and mocks nothing. Each test checks the failing case as well as the good
 * one.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { ejecutar } from './ejecutar.ts'
import { escribirEntero } from './escribirEntero.ts'

test('a program that does not end is ended, and one that is not there is an answer too', async () => {
  // The program keeps itself alive with a timer, so only the limit can end it; 200 ms divided by
  // 1000 gives the 0.2 in the text.
  const eterno = await ejecutar(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { limiteMs: 200 })
  expect(eterno).toMatchObject({ bien: false, causa: expect.stringContaining('no terminó en 0.2 segundos') })
  expect(await ejecutar('tavrix-no-existe', [])).toMatchObject({
    bien: false,
    causa: 'tavrix-no-existe no se pudo abrir.',
  })
})

test('a file is exchanged whole or stays as it was', () => {
  const carpeta = mkdtempSync(join(tmpdir(), 'tavrix-prueba-'))
  try {
    const ruta = join(carpeta, 'datos', 'caja.json')
    escribirEntero(ruta, 'uno')
    const { ino } = statSync(ruta)
    escribirEntero(ruta, 'dos')
    expect(readFileSync(ruta, 'utf8')).toBe('dos')
    // The old one is replaced, never opened for writing.
    expect(statSync(ruta).ino).not.toBe(ino)

    // A folder that holds something stands where the file should go, so the rename fails after the
    // part was written. The listing below then shows that the part was removed.
    const ocupada = join(carpeta, 'datos', 'ocupada')
    mkdirSync(join(ocupada, 'x'), { recursive: true })
    expect(() => escribirEntero(ocupada, 'tres')).toThrow()
    expect(readdirSync(join(carpeta, 'datos')).sort()).toEqual(['caja.json', 'ocupada'])
  } finally {
    rmSync(carpeta, { recursive: true })
  }
})
