/*
 * Seeds a database from a tiny project written into a temporary folder, and checks the rows, the
 * stored file and the sign-in that come of it. The steps of the single test build on each other: a
 * seed that fails, the same one mended, a repetition, and at last another password.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { leerAjustes } from '../ajustes.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../pruebas/servidor.ts'
import { sembrar } from './sembrar.ts'

const ana = '00000000-0000-4000-8000-00000000000a'

let proyecto: string
let servidor: ServidorDePrueba

beforeAll(async () => {
  proyecto = await mkdtemp(join(tmpdir(), 'tavrix-semilla-'))
  await escribir(
    'migrations/1_notas.sql',
    `create table notas (autor uuid references auth.users, texto text);
     insert into storage.buckets (id, name, public) values ('fotos', 'fotos', true);`,
  )
  await escribir('seed/cuentas.json', JSON.stringify([{ id: ana, email: 'ana@demo.test' }]))
  await escribir('seed/1_notas.sql', `insert into notas values ('${ana}', 'hola');`)
  // Fails only when it runs, after the first file has already inserted its note, so there is
  // something to undo.
  await escribir('seed/2_notas.sql', 'insert into notas (texto) values (1/0);')
  await escribir('seed/archivos/fotos/viajes/mar.webp', 'olas')
  servidor = await abrirServidorDePrueba(proyecto)
})
afterAll(async () => {
  await servidor.cerrar()
  await rm(proyecto, { recursive: true, force: true })
})

async function escribir(ruta: string, contenido: string): Promise<void> {
  await mkdir(dirname(join(proyecto, ruta)), { recursive: true })
  await writeFile(join(proyecto, ruta), contenido)
}

test('a fresh database gets the whole seed once, and nothing of a broken one', async () => {
  const { base, claves, carpetaDatos, url } = servidor
  const entorno = { DATOS: carpetaDatos, SUPABASE_DIR: proyecto }
  // `mas` overrides settings for one call, as the password does below.
  const sembrarAqui = (mas = {}) => sembrar({ base, claves, ajustes: leerAjustes({ ...entorno, ...mas }) })

  await expect(sembrarAqui()).rejects.toThrow('seed/2_notas.sql: division by zero')
  await escribir('seed/2_notas.sql', '')
  expect(await sembrarAqui()).toBe(true)
  expect(await sembrarAqui()).toBe(false)

  // One row after three calls: the failed one left no note behind, and the repeated one added
  // none.
  expect(await base.consultar('select texto from notas')).toEqual([{ texto: 'hola' }])
  const foto = await fetch(`${url}/storage/v1/object/public/fotos/viajes/mar.webp`)
  // The four letters are no picture, so the type cannot have been recognised from the content.
  expect([foto.headers.get('content-type'), await foto.text()]).toEqual(['image/webp', 'olas'])
  const entrar = async (password: string) =>
    (await servidor.cliente().auth.signInWithPassword({ email: 'ana@demo.test', password })).data.user?.id
  expect(await entrar(claves.demo)).toBe(ana)
  await sembrarAqui({ CLAVE_DEMO: 'otra-clave' })
  // A refused sign-in has no user, hence `undefined` for the old password: the new one replaces it
  // even though the seed was loaded before.
  expect([await entrar('otra-clave'), await entrar(claves.demo)]).toEqual([ana, undefined])
})
