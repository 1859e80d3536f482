/*
 * Builds a data folder with files of set ages, runs one clearing and lists what is left.
 */
import { mkdir, mkdtemp, readdir, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { vaciarBuzones } from './buzones.ts'

test('messages are kept for a month, and nothing else in the folder is touched', async () => {
  const datos = await mkdtemp(join(tmpdir(), 'tavrix-'))
  try {
    // In seconds, as utimes wants them; vaciarBuzones reads the same time back as milliseconds.
    const hace = (dias: number) => Date.now() / 1000 - dias * 86_400
    for (const [ruta, dias] of [
      ['correo/vieja.eml', 31],
      ['correo/nueva.eml', 29],
      ['sms/viejo.txt', 400],
      ['archivos/viejo', 400],
    ] as const) {
      await mkdir(join(datos, ruta, '..'), { recursive: true })
      await writeFile(join(datos, ruta), 'x')
      await utimes(join(datos, ruta), hace(dias), hace(dias))
    }
    await vaciarBuzones(datos)
    // The emptied sms folder stays, and the push folder, which was never made, must not make the
    // run fail.
    expect((await readdir(datos, { recursive: true })).sort()).toEqual(
      ['archivos', 'archivos/viejo', 'correo', 'correo/nueva.eml', 'sms'].map((ruta) => join(ruta)),
    )
  } finally {
    await rm(datos, { recursive: true })
  }
})
