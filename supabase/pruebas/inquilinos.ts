/*
 * Reads from PostgreSQL's catalogue the relations and functions of the public schema with the
 * rights of two roles on them, and builds SQL conditions that pick out one company's rows.
 * Inquilino takes the descriptions that leerTablas returns and indexes them by name. Its two
 * methods then call each other up the foreign keys until they reach a table that names the company
 * or a branch. They run no query: the result is SQL text for a caller to place in its own.
 */
import type { Ejecutor } from '../../server/database/base.ts'

/** Tells by the catalogue alone which rows belong to which restaurant, so that a new table is known by itself. */

export interface Referencia {
  readonly columnas: readonly string[]
  readonly destino: string
  /**
   * Runs parallel to `columnas`: the entry at j is the column that columnas[j] points to.
   */
  readonly columnasDestino: readonly string[]
}

export interface Tabla {
  readonly nombre: string
  /**
   * False for a materialised view too, since only relkind 'v' counts.
   */
  readonly esVista: boolean
  readonly columnas: readonly string[]
  /**
   * Falls back to ["id"] where there is no primary key, as with views, whether or not such a
   * column exists.
   */
  readonly clave: readonly string[]
  readonly uuids: readonly string[]
  readonly referencias: readonly Referencia[]
  /** Columns on which a role has a right; a right on the whole table names them all. */
  readonly lee: Derecho
  readonly inserta: Derecho
  readonly cambia: Derecho
  readonly borra: Readonly<Record<Rol, boolean>>
}

export type Rol = 'anon' | 'authenticated'
type Derecho = Readonly<Record<Rol, readonly string[]>>

export async function leerTablas(base: Ejecutor): Promise<Tabla[]> {
  // Builds a subquery that gives one object per relation, with a list of column names for each
  // role. The coalesce turns a role without rights into an empty list instead of null.
  const derecho = (cual: string, cuales = 'true') => `(
    select json_object_agg(rol, (
      select coalesce(json_agg(attname), '[]') from pg_attribute
      where attrelid = c.oid and attnum > 0 and not attisdropped and ${cuales}
        and has_column_privilege(rol, c.oid, attnum, '${cual}')))
    from unnest('{anon,authenticated}'::text[]) rol)`
  // Identity and generated columns are left out of what can be written, even where the role has
  // the right.
  const escribibles = `attidentity = '' and attgenerated = ''`
  // Turns column numbers into names in the order given: {3,1} yields the name of column 3 first.
  // Without the ordinality the two sides of a composite foreign key could be paired wrongly.
  const nombres = (relacion: string, numeros: string) => `(
    select json_agg(attname order by orden) from unnest(${numeros}) with ordinality n (numero, orden)
    join pg_attribute on attrelid = ${relacion} and attnum = numero)`
  return base.consultar<Tabla>(`
    select c.relname as nombre, c.relkind = 'v' as "esVista",
      (select json_agg(attname order by attnum) from pg_attribute
        where attrelid = c.oid and attnum > 0 and not attisdropped) as columnas,
      coalesce((select json_agg(attname) from pg_attribute
        where attrelid = c.oid and attnum > 0 and atttypid = 'uuid'::regtype), '[]') as uuids,
      coalesce((select ${nombres('c.oid', 'i.indkey::smallint[]')} from pg_index i
        where i.indrelid = c.oid and i.indisprimary), '["id"]') as clave,
      coalesce((select json_agg(json_build_object('columnas', ${nombres('conrelid', 'conkey')},
          'destino', confrelid::regclass::text, 'columnasDestino', ${nombres('confrelid', 'confkey')}))
        from pg_constraint where conrelid = c.oid and contype = 'f'), '[]') as referencias,
      ${derecho('select')} as lee, ${derecho('insert', escribibles)} as inserta,
      ${derecho('update', escribibles)} as cambia,
      (select json_object_agg(rol, has_table_privilege(rol, c.oid, 'delete'))
        from unnest('{anon,authenticated}'::text[]) rol) as borra
    from pg_class c
    where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'p', 'v', 'm')
    order by c.relname`)
}

export interface Funcion {
  readonly nombre: string
  /** The database lets no other function write. */
  readonly escribe: boolean
  /**
   * The query pairs proargnames[i] with proargtypes[i - 1], because the first array counts from 1
   * and the second from 0.
   */
  readonly argumentos: readonly { readonly nombre: string; readonly tipo: string }[]
}

/** The functions that a signed-in person may call with the id of something. */
export async function leerFunciones(base: Ejecutor): Promise<Funcion[]> {
  const funciones = await leerTodasLasFunciones(base)
  // The prefix lets uuid[] through as well as uuid.
  return funciones.filter(({ argumentos }) => argumentos.some(({ tipo }) => tipo.startsWith('uuid')))
}

/** All that somebody may call. */
export const leerTodasLasFunciones = (base: Ejecutor): Promise<Funcion[]> =>
  base.consultar<Funcion>(`
    select p.proname as nombre, p.provolatile = 'v' as escribe, coalesce((
        select json_agg(json_build_object('nombre', p.proargnames[i], 'tipo', format_type(p.proargtypes[i - 1], null)) order by i)
        from generate_series(1, p.pronargs) i), '[]') as argumentos
    from pg_proc p
    where p.pronamespace = 'public'::regnamespace and p.prokind = 'f'
      and (has_function_privilege('authenticated', p.oid, 'execute') or has_function_privilege('anon', p.oid, 'execute'))
    order by p.proname`)

export class Inquilino {
  readonly #tablas: ReadonlyMap<string, Tabla>
  readonly #empresa: string

  constructor(tablas: readonly Tabla[], empresa: string) {
    this.#tablas = new Map(tablas.map((tabla) => [tabla.nombre, tabla]))
    this.#empresa = `'${empresa}'::uuid`
  }

  /** A condition that holds for the restaurant's rows of a table under this alias; null when it can have none. */
  posee(tabla: string, alias = 't', camino: readonly string[] = []): string | null {
    // Comes before the lookup because leerTablas reads the public schema alone, so this table is
    // not in the map.
    if (tabla === 'auth.users') {
      return `${alias}.id in (select user_id from public.profiles where company_id = ${this.#empresa})`
    }
    const conocida = this.#tablas.get(tabla)
    // `camino` holds the tables already passed on the way up; meeting one again ends a cycle of
    // references.
    if (!conocida || camino.includes(tabla)) return null
    if (tabla === 'companies') return `${alias}.id = ${this.#empresa}`
    if (conocida.columnas.includes('company_id')) return `${alias}.company_id = ${this.#empresa}`
    if (conocida.columnas.includes('branch_id')) {
      return `${alias}.branch_id in (select id from public.branches where company_id = ${this.#empresa})`
    }
    return this.cuelga(tabla, alias, camino)
  }

  /** Holds for rows that hang on something of the restaurant's, whoever they say they belong to. */
  cuelga(tabla: string, alias = 't', camino: readonly string[] = []): string | null {
    // Each reference gets an alias of its own, built from the one below: t leads to t_0 and t_1,
    // and t_0 to t_0_0. Nested subqueries therefore never hide an outer alias that their join
    // needs.
    const lazos = (this.#tablas.get(tabla)?.referencias ?? []).flatMap((referencia, i) => {
      const arriba = `${alias}_${i}`
      const propia = this.posee(referencia.destino, arriba, [...camino, tabla])
      if (propia === null) return []
      const union = referencia.columnas.map(
        (columna, j) => `${arriba}.${referencia.columnasDestino[j]} = ${alias}.${columna}`,
      )
      return `exists (select from ${referencia.destino} ${arriba} where ${[...union, propia].join(' and ')})`
    })
    // One owned parent is enough. References that lead to no company have been dropped, and if
    // none is left the answer is null rather than an empty condition.
    return lazos.length > 0 ? `(${lazos.join(' or ')})` : null
  }
}
