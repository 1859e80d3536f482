/*
 * Checks that jobs for installed Windows printers arrive byte for byte or fail with a readable
 * reason, using the `Equipo` that `equipoWindows` builds around `salida`. Printed bytes are read
 * back from `salida`, while `temporal` takes the working folder of each job and must end up empty.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { equipoWindows } from '../pruebas/equipoWindows.ts'
import { configurar } from './configurar.ts'

let temporal: string
let salida: string

beforeAll(async () => {
  temporal = await mkdtemp(join(tmpdir(), 'tavrix-prueba-'))
  salida = await mkdtemp(join(tmpdir(), 'tavrix-prueba-'))
  // `tmpdir()` reads different variables on different systems, so all three are set. Both folders
  // are made first, or `salida` would land inside `temporal` and spoil the check for leftovers.
  for (const nombre of ['TMPDIR', 'TEMP', 'TMP']) vi.stubEnv(nombre, temporal)
})

afterAll(async () => {
  vi.unstubAllEnvs()
  await Promise.all([temporal, salida].map((carpeta) => rm(carpeta, { recursive: true })))
})

const instaladas = ["Caja 'uno' & dos $(x)", 'Apagada', 'Prohibida', 'Muda']
const datos = Uint8Array.from({ length: 256 }, (_, byte) => byte)
const imprimir = (nombre: string) =>
  configurar({ dirDatos: null, equipo: equipoWindows(salida) }).imprimir(nombre, datos, { instaladas })

test('an installed printer gets the bytes as they are, whatever its name holds', async () => {
  const [nombre = ''] = instaladas
  expect(await imprimir(nombre)).toBeNull()
  expect(await readFile(join(salida, `${nombre}.bin`))).toEqual(Buffer.from(datos))
})

test('a job that does not come out says why, without the paths of this computer, and leaves nothing behind', async () => {
  const fallos: Record<string, string> = {
    Apagada: `No se encontró la impresora 'Apagada' (error 1801)`,
    Prohibida: 'File imprimir-raw.ps1 cannot be loaded.',
    Muda: expect.stringMatching(/terminó con el código 3\.$/),
  }
  for (const [nombre, detalle] of Object.entries(fallos)) {
    const { message } = (await imprimir(nombre).catch((causa: Error) => causa)) as Error
    expect(message.replace(`No se pudo imprimir en "${nombre}": `, '')).toEqual(detalle)
  }
  // `imprimirWindows` does not wait for its folder to be deleted, so the check has to be repeated
  // until it is gone.
  await vi.waitFor(async () => expect(await readdir(temporal)).toEqual([]))
})
