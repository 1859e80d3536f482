import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { BaseDatos } from './base.ts'
import { ErrorDeBase } from './errores.ts'

/** A script of the project that could not be applied. Nothing of it is left in the database. */
export class ErrorDeMigracion extends Error {
  constructor(archivo: string, guion: string, causa: unknown) {
    super(`${archivo}${lineaDe(causa, guion)}: ${causa instanceof Error ? causa.message : causa}`, {
      cause: causa,
    })
  }
}

const carpetaPlataforma = join(import.meta.dirname, 'plataforma')

/**
 * Brings the database up to date: first what the platform itself needs (roles, accounts, files, change feeds),
 * then the project's migrations. Each file is applied whole or not at all, once, in the order of its name.
 */
export async function migrar(base: BaseDatos, carpetaSupabase: string): Promise<void> {
  await base.ejecutar(`
    create schema if not exists supabase_migrations;
    create table if not exists supabase_migrations.plataforma (version text primary key, name text);
    create table if not exists supabase_migrations.schema_migrations (version text primary key, name text);
  `)
  await aplicar(base, carpetaPlataforma, 'supabase_migrations.plataforma')
  await aplicar(base, join(carpetaSupabase, 'migrations'), 'supabase_migrations.schema_migrations')
}

async function aplicar(base: BaseDatos, carpeta: string, registro: string): Promise<void> {
  const aplicadas = new Set(
    (await base.consultar<{ version: string }>(`select version from ${registro}`)).map(
      (fila) => fila.version,
    ),
  )
  const archivos = (await readdir(carpeta)).filter((nombre) => /^\d+_.+\.sql$/.test(nombre)).sort()
  for (const archivo of archivos) {
    const version = archivo.slice(0, archivo.indexOf('_'))
    if (aplicadas.has(version)) continue
    const guion = await readFile(join(carpeta, archivo), 'utf8')
    try {
      await base.transaccion(async (tx) => {
        await tx.ejecutar(guion)
        await tx.consultar(`insert into ${registro} (version, name) values ($1, $2)`, [
          version,
          archivo.slice(version.length + 1, -'.sql'.length),
        ])
      })
    } catch (causa) {
      throw new ErrorDeMigracion(archivo, guion, causa)
    }
  }
}

function lineaDe(causa: unknown, guion: string): string {
  if (!(causa instanceof ErrorDeBase) || !causa.position) return ''
  return `, line ${guion.slice(0, Number(causa.position)).split('\n').length}`
}
