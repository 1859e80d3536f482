import { mkdir, mkdtemp, readdir, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { leerAjustes } from './ajustes.ts'
import { BaseDatos } from './database/base.ts'
import { ErrorDeCarpetaEnUso } from './database/cerradura.ts'
import { BaseAusente, ErrorDeBaseDanada } from './database/errores.ts'
import { abrirServidorDePrueba, proyectoDePrueba, type ServidorDePrueba } from './pruebas/servidor.ts'
import { abrirServidor } from './servidor.ts'

let servidor: ServidorDePrueba
beforeAll(async () => {
  servidor = await abrirServidorDePrueba()
})
afterAll(() => servidor.cerrar())

const estado = async (ruta: string) => (await fetch(`${servidor.url}${ruta}`)).status

test('answers its health check, and no page in place of an unknown call', async () => {
  expect(await estado('/healthz')).toBe(200)
  expect(await estado('/storage/v1/nada')).toBe(404)
})

test('an unexpected error ends its own request only', async () => {
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {})
  await servidor.base.ejecutar('alter table storage.buckets rename to perdida')
  expect(await estado('/storage/v1/object/public/fotos/a.jpg')).toBe(500)
  expect(registro).toHaveBeenCalledOnce()
  registro.mockRestore()
  expect(await estado('/healthz')).toBe(200)
})

test('a statement that breaks the engine fails alone, and the database opens again', async () => {
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {})
  await servidor.base.consultar(`insert into cuadernos (titulo) values ('queda')`)
  const honda = `${'['.repeat(2_000_000)}${']'.repeat(2_000_000)}`
  await expect(servidor.base.consultar('select $1::json::text', [honda])).rejects.toThrow(
    /broke the database/,
  )
  await expect(servidor.base.consultar('select 1')).rejects.toThrow(BaseAusente)
  await vi.waitFor(async () => expect(await estado('/healthz')).toBe(200), 15_000)
  expect(await servidor.base.consultar('select titulo from cuadernos')).toEqual([{ titulo: 'queda' }])
  registro.mockRestore()
})

test('without a database every call is told to come back later', async () => {
  await servidor.base.cerrar()
  for (const ruta of ['/healthz', '/rest/v1/notas', '/auth/v1/user', '/storage/v1/bucket']) {
    expect(await estado(ruta)).toBe(503)
  }
})

test('a data folder serves one server at a time, and the one that is refused leaves the first alone', async () => {
  const primero = await abrirServidorDePrueba()
  const otroNombre = `${primero.carpetaDatos}-enlace`
  await symlink(primero.carpetaDatos, otroNombre)
  const ajustes = leerAjustes({
    PUERTO: '0',
    DATOS: otroNombre,
    SUPABASE_DIR: proyectoDePrueba,
    DEMO: 'no',
  })
  await expect(abrirServidor(ajustes)).rejects.toThrow(ErrorDeCarpetaEnUso)
  expect((await fetch(`${primero.url}/healthz`)).status).toBe(200)
  await primero.cerrar()
  await rm(otroNombre)
})

test('a database that does not open is said to be damaged and stays as it is', async () => {
  const carpeta = await mkdtemp(join(tmpdir(), 'tavrix-'))
  await mkdir(join(carpeta, 'global'))
  await expect(BaseDatos.abrir(carpeta)).rejects.toThrow(ErrorDeBaseDanada)
  expect(await readdir(carpeta)).toEqual(['global'])
  await writeFile(join(carpeta, 'PG_VERSION'), '19\n')
  await expect(BaseDatos.abrir(carpeta)).rejects.toThrow(ErrorDeBaseDanada)
  expect(await readdir(carpeta)).toEqual(['PG_VERSION', 'global'])
  await rm(carpeta, { recursive: true })
})
