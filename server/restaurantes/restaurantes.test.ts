/*
 * Runs the sorting, copying and deleting of restaurants against a test server loaded with the
 * demo. The tests share that one database and depend on their order: the second changes a customer
 * and copies `demo`, the third deletes it, and the last removes what the demo has left. `copiar`
 * turns a copy into a map that can be searched or compared, and `dondeDice` searches the tables
 * themselves for leftovers.
 */
import { existsSync } from 'node:fs'
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { leerAjustes } from '../ajustes.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../pruebas/servidor.ts'
import { borrarDemo, borrarRestaurante } from './borrarRestaurante.ts'
import { buscarDemo, buscarRestaurante } from './buscarRestaurantes.ts'
import { copiarRestaurante } from './copiarRestaurante.ts'
import { leerPertenencias } from './leerPertenencias.ts'

/** With these the demo's ids begin, those of its branches and people too. */
const COMAL = '10000000-0000-4000-8000'
const MAREA = '20000000-0000-4000-8000'

let servidor: ServidorDePrueba
let carpeta: string
beforeAll(async () => {
  carpeta = await mkdtemp(join(tmpdir(), 'tavrix-restaurantes-'))
  servidor = await abrirServidorDePrueba('supabase', { demo: true })
})
afterAll(async () => {
  await servidor.cerrar()
  await rm(carpeta, { recursive: true, force: true })
})

/**
 * Give each call its own `nombre`: files of an earlier copy in the same folder would be read as
 * part of this one.
 */
async function copiar(slug: string, nombre: string): Promise<ReadonlyMap<string, string>> {
  const { id } = await buscarRestaurante(servidor.base, slug)
  const destino = join(carpeta, nombre)
  await copiarRestaurante(servidor.base, servidor.carpetaDatos, id, destino)
  const archivos = await readdir(destino, { recursive: true, withFileTypes: true })
  return new Map(
    await Promise.all(
      archivos
        .filter((uno) => uno.isFile())
        .map(async ({ parentPath, name }) => {
          const ruta = join(parentPath, name)
          // Cutting off the folder and its separator leaves keys such as `orders.csv`, so copies
          // made in different folders can be compared.
          return [ruta.slice(destino.length + 1), await readFile(ruta, 'utf8')] as const
        }),
    ),
  )
}

/** The tables with a row in which this is written anywhere. */
async function dondeDice(texto: string): Promise<string[]> {
  const tablas = await servidor.base.consultar<{ tabla: string }>(
    `select format('%I.%I', n.nspname, c.relname) as tabla from pg_class c join pg_namespace n on n.oid = c.relnamespace
     where c.relkind = 'r' and c.relpersistence = 'p' and n.nspname in ('public', 'privado', 'auth', 'storage') order by 1`,
  )
  const halladas: string[] = []
  for (const { tabla } of tablas) {
    // The cast writes out the whole row, so a match in any column counts. `select from` gives rows
    // without columns, enough to see whether there is one.
    const filas = await servidor.base.consultar(`select from ${tabla} t where t::text like $1 limit 1`, [
      `%${texto}%`,
    ])
    if (filas.length > 0) halladas.push(tabla)
  }
  return halladas
}

test('every table says whose its rows are, but those that are nobody’s', async () => {
  const { deNadie } = await leerPertenencias(servidor.base)
  // A new table with neither `company_id`, `branch_id` nor a foreign key to a table already placed
  // turns up here and fails the test until somebody decides whose its rows are. `platform_audit`
  // is missing because it is set aside before the search.
  expect(deNadie).toEqual([
    'privado.correos_masivos',
    'privado.dominios_plataforma',
    'privado.intentos',
    'privado.lugares',
    'public.pantallas_cocina',
    'public.platform_admins',
    'public.user_view_preferences',
  ])
})

test('an owner gets all of his own and nothing of his neighbour’s, and nothing that a spreadsheet would run', async () => {
  const { base } = servidor
  await base.consultar(
    `update customers set name = '=HYPERLINK("http://malo.test")', phone = '+52 55 1234 5678' where id = (
       select id from customers where company_id::text like $1 order by id limit 1)`,
    [`${COMAL}%`],
  )
  const copia = await copiar('demo', 'suya')
  const [{ cuantos } = { cuantos: 0 }] = await base.consultar<{ cuantos: number }>(
    'select count(*) as cuantos from orders where company_id::text like $1',
    [`${COMAL}%`],
  )
  // The heading ends in a line break too, so 3 orders give at least 4.
  expect(copia.get('orders.csv')?.match(/\r\n/g)?.length).toBeGreaterThan(cuantos)
  // The name starts with `=`, so it gets an apostrophe, and its quotes are then doubled inside
  // outer ones. The phone starts with `+` but has only digits and spaces after it, so it stays as
  // typed.
  expect(copia.get('customers.csv')).toContain(`"'=HYPERLINK(""http://malo.test"")",+52 55 1234 5678`)
  expect([...copia].filter(([, texto]) => texto.includes(MAREA)).map(([archivo]) => archivo)).toEqual([])
  expect([...copia.keys()].some((archivo) => archivo.startsWith('archivos/product-images/'))).toBe(true)
  for (const llaves of ['company_integration_secrets.csv', 'pines_cocina.csv'])
    expect(copia.has(llaves)).toBe(false)
  // `leerColumnas` drops a column that `authenticated` may not read only while that role may read
  // another one of the table; with no readable column at all, every one would be copied.
  expect(copia.get('work_areas.csv')).not.toContain('pin_code')
})

test('a deleted restaurant leaves nothing behind, and its neighbour everything as it was', async () => {
  const { base, carpetaDatos } = servidor
  const antes = await copiar('otro', 'antes')
  const [foto] = await base.consultar<{ version: string }>(
    'select version from storage.objects where name like $1 limit 1',
    [`${COMAL}%`],
  )
  // Deleting compares the first 36 characters of a picture's name, the length of a UUID, with the
  // versions of the deleted files. Only the name matters, so the file can be empty.
  const miniatura = join(carpetaDatos, 'archivos/imagenes', `${foto?.version}-100x100-cover-80-casa.webp`)
  await writeFile(miniatura, '')
  const { id, pedidos } = await buscarRestaurante(base, 'demo')
  // Proves that there was plenty to delete; otherwise the empty searches below would say nothing.
  expect(pedidos).toBeGreaterThan(1_000)
  await borrarRestaurante(base, carpetaDatos, id)
  expect(await dondeDice(COMAL)).toEqual([])
  expect(await dondeDice('@demo.test')).toEqual([])
  expect(existsSync(join(carpetaDatos, 'archivos/objetos', foto?.version ?? ''))).toBe(false)
  expect(existsSync(miniatura)).toBe(false)
  expect(await copiar('otro', 'despues')).toEqual(antes)
})

test('the demo goes with its accounts and its operator, and a restaurant that signed up stays', async () => {
  const { base, carpetaDatos } = servidor
  // The profile matters: `buscarDemo` counts a restaurant without any profile as the demo's, so
  // without this row La Fonda would be deleted too.
  await base.ejecutar(`
    insert into companies (id, slug, name) values ('70000000-0000-4000-8000-000000000000', 'la-fonda', 'La Fonda');
    insert into auth.users (id, email) values ('70000000-0000-4000-8000-000000000001', 'duena@fonda.test');
    insert into profiles (user_id, company_id)
      values ('70000000-0000-4000-8000-000000000001', '70000000-0000-4000-8000-000000000000')`)
  const ajustes = leerAjustes({ DATOS: carpetaDatos, SUPABASE_DIR: 'supabase' })
  await borrarDemo(base, ajustes)
  expect(await base.consultar('select slug from companies')).toEqual([{ slug: 'la-fonda' }])
  // The operator can go only because `borrarDemo` first removes the rows in `platform_admins`;
  // `borrarCuentas` spares whoever still has one.
  expect(await base.consultar('select email from auth.users')).toEqual([{ email: 'duena@fonda.test' }])
  expect(await buscarDemo(base, 'supabase')).toEqual([])
})
