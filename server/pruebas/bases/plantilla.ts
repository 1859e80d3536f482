import { createHash } from 'node:crypto'
import { readdir, readFile, rm } from 'node:fs/promises'
import { join, relative } from 'node:path'
import type { Client } from 'pg'
import { leerAjustes } from '../../ajustes.ts'
import { leerOCrearClaves } from '../../claves.ts'
import { BaseDatos } from '../../database/base.ts'
import type { Destino } from '../../database/conexion.ts'
import { migrar } from '../../database/migraciones.ts'
import { sembrar } from '../../semilla/sembrar.ts'
import { type Cluster, carpetaDeDatos } from './cluster.ts'

export interface Plantilla {
  readonly nombre: string
  /** What the server keeps beside the database: keys, and the seed's files. Null without a seed. */
  readonly carpetaDatos: string | null
}

const haciendo = 4_101
/** The platform's own scripts, and the code that applies them and notes that it did. */
const aplicador = join(import.meta.dirname, '../../database')

/** Making a database takes seconds, copying one takes none: each set of migrations and seed is applied once. */
export async function buscarPlantilla(
  { cliente, destinoDe }: Cluster,
  carpetaSupabase: string,
  demo: boolean,
): Promise<Plantilla> {
  const fuentes = [
    aplicador,
    join(carpetaSupabase, 'migrations'),
    ...(demo ? [join(carpetaSupabase, 'seed')] : []),
  ]
  // The seed sells until the hour in which it is sown.
  const huella = await huellaDe(fuentes, demo ? new Date().toISOString().slice(0, 13) : '')
  const nombre = `plantilla_${huella}`
  const carpetaDatos = demo ? carpetaDeDatos(nombre) : null
  if (await existe(cliente, nombre)) return { nombre, carpetaDatos }

  // Templates are made one at a time, because roles belong to all databases.
  await cliente.query('select pg_advisory_lock($1)', [haciendo])
  try {
    if (await existe(cliente, nombre)) return { nombre, carpetaDatos }
    const taller = `taller_${huella}`
    const tirarTaller = () => cliente.query(`drop database if exists ${taller} with (force)`)
    await tirarTaller()
    await cliente.query(`create database ${taller} template template0 locale_provider icu icu_locale 'en-US'`)
    try {
      await llenar(destinoDe(taller), carpetaSupabase, carpetaDatos)
    } catch (causa) {
      await tirarTaller()
      if (carpetaDatos) await rm(carpetaDatos, { recursive: true, force: true })
      throw causa
    }
    await cliente.query(`alter database ${taller} rename to ${nombre}`)
  } finally {
    await cliente.query('select pg_advisory_unlock($1)', [haciendo])
  }
  return { nombre, carpetaDatos }
}

async function llenar(destino: Destino, carpetaSupabase: string, carpetaDatos: string | null): Promise<void> {
  const base = await BaseDatos.abrir(destino)
  try {
    await migrar(base, carpetaSupabase)
    if (!carpetaDatos) return
    await rm(carpetaDatos, { recursive: true, force: true })
    const ajustes = leerAjustes({ DATOS: carpetaDatos, SUPABASE_DIR: carpetaSupabase })
    await sembrar({ ajustes, base, claves: await leerOCrearClaves(carpetaDatos) })
  } finally {
    await base.cerrar()
  }
}

async function existe(cliente: Client, nombre: string): Promise<boolean> {
  const { rowCount } = await cliente.query('select from pg_database where datname = $1', [nombre])
  return rowCount !== 0
}

async function huellaDe(carpetas: readonly string[], mas: string): Promise<string> {
  const huella = createHash('sha256').update(mas)
  for (const carpeta of carpetas) {
    const entradas = await readdir(carpeta, { recursive: true, withFileTypes: true })
    const archivos = entradas
      .filter((entrada) => entrada.isFile())
      .map((entrada) => join(entrada.parentPath, entrada.name))
    for (const archivo of archivos.sort()) {
      huella.update(relative(carpeta, archivo)).update(await readFile(archivo))
    }
  }
  return huella.digest('hex').slice(0, 16)
}
