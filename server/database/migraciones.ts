import { createHash } from 'node:crypto'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { gunzipSync } from 'node:zlib'
import type { BaseDatos, Ejecutor } from './base.ts'
import { ErrorDeBase } from './errores.ts'

/** A script of the project that could not be applied. Nothing of it is left in the database. */
export class ErrorDeMigracion extends Error {
  constructor(archivo: string, guion: string, causa: unknown) {
    super(`${archivo}${lineaDe(causa, guion)}: ${causa instanceof Error ? causa.message : causa}`, {
      cause: causa,
    })
  }
}

/** The database was made by other scripts than the ones that are here: its tables are not what the code expects. */
export class ErrorDeOtraVersion extends Error {
  /** The hashes of those scripts that the database was made with and that are not here. */
  readonly huellas: readonly string[]

  constructor(mensaje: string, huellas: readonly string[]) {
    super(mensaje)
    this.huellas = huellas
  }
}

const carpetaPlataforma = join(import.meta.dirname, 'plataforma')
const migraciones = 'supabase_migrations.schema_migrations'

const claveDe = ({ registro, version }: Pick<Guion, 'registro' | 'version'>) => `${registro} ${version}`

/**
 * Brings the database up to date: first what the platform itself needs (roles, accounts, files, change feeds),
 * then the project's migrations, each once, in the order of its name. All or nothing: the version that made the data
 * still opens it after a script has failed.
 */
export async function migrar(base: BaseDatos, carpetaSupabase: string): Promise<void> {
  await base.transaccion(async (tx) => {
    const aplicadas = await leerAplicadas(tx)
    const faltan = separarFaltantes(await guionesPara(aplicadas, carpetaSupabase), aplicadas)
    for (const guion of faltan) await aplicar(tx, guion)
  })
}

/** Makes an empty database as another one was that had these scripts. */
export async function migrarHasta(
  tx: Ejecutor,
  carpetaSupabase: string,
  aplicadas: ReadonlyMap<string, string>,
): Promise<void> {
  const guiones = await guionesPara(aplicadas, carpetaSupabase)
  const faltaban = separarFaltantes(guiones, aplicadas)
  await leerAplicadas(tx)
  for (const guion of guiones) if (!faltaban.includes(guion)) await aplicar(tx, guion)
}

/** The scripts that a database with those `aplicadas` does not have yet. */
function separarFaltantes(guiones: readonly Guion[], aplicadas: ReadonlyMap<string, string>): Guion[] {
  const ajenas = new Map(aplicadas)
  const distintos: string[] = []
  const faltan = guiones.filter(({ registro, version, archivo, huella }) => {
    const clave = claveDe({ registro, version })
    const suya = aplicadas.get(clave)
    if (suya === huella) ajenas.delete(clave)
    else if (suya !== undefined) distintos.push(archivo)
    return suya === undefined
  })
  const [ajena] = ajenas.keys()
  if (ajena) {
    const porque = distintos[0]
      ? `${distintos[0]} has changed since`
      : `its script ${ajena.split(' ')[1]} is missing here`
    throw new ErrorDeOtraVersion(porque, [...ajenas.values()])
  }
  return faltan
}

/** The scripts that go on from those a database has. */
async function guionesPara(
  aplicadas: ReadonlyMap<string, string>,
  carpetaSupabase: string,
): Promise<Guion[]> {
  const guiones = await leerGuiones(carpetaSupabase)
  const anteriores = await leerAnteriores(carpetaSupabase)
  if (!anteriores.some((guion) => aplicadas.has(claveDe(guion)))) return guiones
  const antes = guiones.filter(({ registro }) => registro !== migraciones)
  return [...antes, ...anteriores, ...guiones.filter((guion) => !antes.includes(guion) && !esLaBase(guion))]
}

/**
 * What the base has taken the place of. Data folders and copies made with some of these scripts go on with the rest of them;
 * without such folders the file can go.
 */
export async function leerAnteriores(carpetaSupabase: string): Promise<Guion[]> {
  const archivo = await readFile(join(carpetaSupabase, 'anteriores.json.gz')).catch(() => null)
  if (!archivo) return []
  const textos: Record<string, string> = JSON.parse(gunzipSync(archivo).toString())
  return Object.entries(textos).map(([nombre, texto]) => comoGuion(nombre, texto, migraciones))
}

const esLaBase = ({ archivo }: Guion) => archivo.endsWith('_base.sql')

export interface Guion {
  readonly registro: string
  readonly archivo: string
  readonly version: string
  readonly texto: string
  readonly huella: string
}

/** All scripts that a database is made with, in their order. */
export async function leerGuiones(carpetaSupabase: string): Promise<Guion[]> {
  return [
    ...(await leerCarpeta(carpetaPlataforma, 'supabase_migrations.plataforma')),
    ...(await leerCarpeta(join(carpetaSupabase, 'migrations'), migraciones)),
  ]
}

async function leerCarpeta(carpeta: string, registro: string): Promise<Guion[]> {
  const archivos = (await readdir(carpeta)).filter((nombre) => /^\d+_.+\.sql$/.test(nombre)).sort()
  return Promise.all(
    archivos.map(async (archivo) =>
      comoGuion(archivo, await readFile(join(carpeta, archivo), 'utf8'), registro),
    ),
  )
}

const comoGuion = (archivo: string, texto: string, registro: string): Guion => ({
  registro,
  archivo,
  version: archivo.slice(0, archivo.indexOf('_')),
  texto,
  // Git writes other line ends on Windows.
  huella: createHash('sha256').update(texto.replaceAll('\r\n', '\n')).digest('hex'),
})

/** The hash of each script that the database has, by list and version. Data from before hashes were kept has none that fits. */
export async function leerAplicadas(tx: Ejecutor): Promise<Map<string, string>> {
  const registros = ['supabase_migrations.plataforma', migraciones]
  await tx.ejecutar(`
    create schema if not exists supabase_migrations;
    ${registros
      .map(
        (registro) => `
          create table if not exists ${registro} (version text primary key, name text);
          alter table ${registro} add column if not exists huella text not null default '';`,
      )
      .join('')}
  `)
  const filas = await tx.consultar<{ clave: string; huella: string }>(
    registros
      // One line there notes the seed, which is no script of the migrations.
      .map(
        (registro) =>
          `select '${registro} ' || version as clave, huella from ${registro} where name <> 'seed'`,
      )
      .join(' union all '),
  )
  return new Map(filas.map(({ clave, huella }) => [clave, huella]))
}

async function aplicar(tx: Ejecutor, { registro, archivo, version, texto, huella }: Guion): Promise<void> {
  // Roles belong to all databases of a server: two that are made at once would stop each other.
  await tx.ejecutar('lock table pg_authid in share row exclusive mode')
  try {
    await tx.ejecutar(texto)
  } catch (causa) {
    throw new ErrorDeMigracion(archivo, texto, causa)
  }
  await tx.consultar(`insert into ${registro} (version, name, huella) values ($1, $2, $3)`, [
    version,
    archivo.slice(version.length + 1, -'.sql'.length),
    huella,
  ])
}

function lineaDe(causa: unknown, guion: string): string {
  if (!(causa instanceof ErrorDeBase) || !causa.position) return ''
  return `, line ${guion.slice(0, Number(causa.position)).split('\n').length}`
}
