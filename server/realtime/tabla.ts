import type { Ejecutor } from '../database/base.ts'
import { citar } from '../database/citar.ts'
import type { RolDeBase } from '../identidad.ts'

export interface Columna {
  readonly nombre: string
  /** The name the client library converts values by, such as `timestamptz` or `_text`. */
  readonly tipo: string
  readonly tipoSql: string
  readonly esClave: boolean
}

export interface Derecho {
  /** Columns that the role may select. */
  readonly columnas: readonly string[]
  /** No policy stands between the role and the rows. */
  readonly leeTodo: boolean
  /** Where `leeTodo` is false, what the policies ask of a row, in SQL; null when they let the role read none. */
  readonly regla: string | null
}

/** A table whose changes are told. */
export interface Tabla {
  readonly oid: number
  readonly esquema: string
  readonly nombre: string
  /** Replica identity full: whoever could read a deleted row gets all of it, not just its key. */
  readonly filaCompleta: boolean
  readonly columnas: readonly Columna[]
  readonly derechos: Readonly<Record<RolDeBase, Derecho>>
}

/** Null when the table is gone. */
export async function describirTabla(base: Ejecutor, oid: number): Promise<Tabla | null> {
  const [fila] = await base.consultar<{ tabla: Omit<Tabla, 'oid'> | null }>(
    'select realtime.describir($1) as tabla',
    [oid],
  )
  return fila?.tabla ? { oid, ...fila.tabla } : null
}

export interface TablaPublicada {
  readonly oid: number
  readonly esquema: string
  readonly nombre: string
}

export function tablasPublicadas(base: Ejecutor): Promise<TablaPublicada[]> {
  return base.consultar(`
    select c.oid, n.nspname as esquema, c.relname as nombre
    from pg_get_publication_tables('supabase_realtime') p
    join pg_class c on c.oid = p.relid
    join pg_namespace n on n.oid = c.relnamespace`)
}

/** Once this has resolved, no change of these tables that is committed later is missed. */
export async function hacerAudibles(base: Ejecutor, tablas: readonly TablaPublicada[]): Promise<void> {
  await base.consultar('select realtime.hacer_audible(oid) from unnest($1::oid[]) oid', [
    tablas.map(({ oid }) => oid),
  ])
}

export function nombreSql(tabla: Tabla): string {
  return `${citar(tabla.esquema)}.${citar(tabla.nombre)}`
}
