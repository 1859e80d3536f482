/*
 * Tries `migrar` on real databases. Before each test the test project is copied to a temporary
 * folder and a database is borrowed; the tests then write scripts into the copy and apply them.
 * The untouched project serves as the version that does not know those scripts.
 */
import { cp, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type BasePrestada, prestarBase } from '../pruebas/bases/base.ts'
import { proyectoDePrueba } from '../pruebas/servidor.ts'
import { BaseDatos } from './base.ts'
import { migrar } from './migraciones.ts'

let casa: string
let prestada: BasePrestada
let base: BaseDatos
beforeEach(async () => {
  casa = await mkdtemp(join(tmpdir(), 'tavrix-'))
  await cp(proyectoDePrueba, casa, { recursive: true })
  prestada = await prestarBase(proyectoDePrueba)
  base = await BaseDatos.abrir(prestada.destino)
})
afterEach(async () => {
  await base.cerrar()
  await prestada.devolver()
  await rm(casa, { recursive: true })
})

const escribir = (archivo: string, guion: string) => writeFile(join(casa, 'migrations', archivo), guion)
/**
 * `pg_class` lists indexes too, so a primary key on one of these tables would show up here as a
 * further name. The order is not fixed, which is why longer results are sorted.
 */
const tablas = async () =>
  (
    await base.consultar<{ tabla: string }>(
      `select relname as tabla from pg_class where relname like 'nueva_%'`,
    )
  ).map(({ tabla }) => tabla)

test('new scripts are applied together or not at all, each once', async () => {
  await escribir('801_una.sql', 'create table nueva_una (id int)')
  await escribir('802_dos.sql', 'create table nueva_dos (id int); selec 1')
  // The first script has already run when the second fails, and the shared transaction takes it
  // back as well. Had its row been kept, the next call would be refused for a missing script 801.
  await expect(migrar(base, casa)).rejects.toThrow('802_dos.sql, line 1')
  expect(await tablas()).toEqual([])
  // The version that made the data still opens it.
  await migrar(base, proyectoDePrueba)

  // The text may change because the failed script was never recorded with a hash. The second of
  // the two calls finds nothing to do; running a script again would fail on the table that exists.
  await escribir('802_dos.sql', 'create table nueva_dos (id int)')
  await migrar(base, casa)
  await migrar(base, casa)
  expect((await tablas()).sort()).toEqual(['nueva_dos', 'nueva_una'])
})

test('two databases of one server are brought up to date at once, though their roles are the same', async () => {
  // The sleep keeps the first transaction open after it has changed the role, so that the other
  // one arrives meanwhile. It has to wait for the lock that `aplicar` takes on `pg_authid`.
  await escribir(
    '801_una.sql',
    `alter role authenticator set pgrst.db_max_rows = '100000'; select pg_sleep(0.1)`,
  )
  const otra = await prestarBase(proyectoDePrueba)
  const suya = await BaseDatos.abrir(otra.destino)
  try {
    await Promise.all([migrar(base, casa), migrar(suya, casa)])
  } finally {
    await suya.cerrar()
    await otra.devolver()
  }
})

test('a database made with some of the scripts that the base stands for goes on with the rest of them', async () => {
  const una = 'create table nueva_una (id int)'
  const dos = 'create table nueva_dos (id int)'
  await escribir('801_una.sql', una)
  await migrar(base, casa)

  // From here on 801 exists only among the earlier scripts. As the database has it, `guionesPara`
  // puts those in and leaves `803_base.sql` out, so 802 and 804 are applied. The base script would
  // fail, since it creates `nueva_una` again.
  await rm(join(casa, 'migrations/801_una.sql'))
  await writeFile(
    join(casa, 'anteriores.json.gz'),
    gzipSync(JSON.stringify({ '801_una.sql': una, '802_dos.sql': dos })),
  )
  await escribir('803_base.sql', `${una}; ${dos}`)
  await escribir('804_tres.sql', 'create table nueva_tres (id int)')
  await migrar(base, casa)
  expect((await tablas()).sort()).toEqual(['nueva_dos', 'nueva_tres', 'nueva_una'])
})

test('a database full of orders takes up a later table, and a later column', async () => {
  const llena = await prestarBase('supabase', join(casa, 'datos'))
  const suya = await BaseDatos.abrir(llena.destino)
  try {
    await cp('supabase/migrations', join(casa, 'migrations'), { recursive: true })
    // This one belongs to the test project, whose scripts lie in the same folder; `migrar` would
    // apply whatever this database does not have.
    await rm(join(casa, 'migrations/1_tablas.sql'))
    await escribir(
      '29990101000000_nueva.sql',
      `create table public.nueva_una (id uuid primary key, monto numeric, nota text);
       alter table public.orders add column nota_nueva text, add column monto_nuevo numeric not null default 0;
       alter publication supabase_realtime add table public.nueva_una;
       select privado.acotar_tablas();`,
    )
    await migrar(suya, casa)
    // The new script declares no such limits itself: plain `numeric` takes NaN and `text` takes
    // 2001 characters. The refusals, 23514 for a violated check, therefore depend on
    // `acotar_tablas`. They also need rows in `orders`, because an update that touches none
    // violates nothing.
    for (const cambio of [`monto_nuevo = 'NaN'`, `nota_nueva = repeat('x', 2001)`]) {
      await expect(suya.consultar(`update orders set ${cambio}`)).rejects.toMatchObject({ code: '23514' })
    }
  } finally {
    await suya.cerrar()
    await llena.devolver()
  }
})

test('data of another version is refused by name: an edited script, or one that is not here', async () => {
  await escribir('801_una.sql', 'create table nueva_una (id int);\n')
  await migrar(base, casa)
  // Only the line ends differ, and the hash is taken after they are made equal, so this counts as
  // the same script.
  await escribir('801_una.sql', 'create table nueva_una (id int);\r\n')
  await migrar(base, casa)
  await expect(migrar(base, proyectoDePrueba)).rejects.toThrow('its script 801 is missing here')

  await escribir('801_una.sql', 'create table nueva_una (id int, nombre text);\n')
  await escribir('802_dos.sql', 'create table nueva_dos (id int)')
  await expect(migrar(base, casa)).rejects.toThrow('801_una.sql has changed since')
  // The versions are compared before anything is applied, so 802 was not run either.
  expect(await tablas()).toEqual(['nueva_una'])
})
