import type { Ejecutor } from '../database/base.ts'

/** A table with rows of restaurants, and the condition by which one restaurant's are found; `$1` is the restaurant. */
export interface Pertenencia {
  readonly tabla: string
  readonly condicion: string
}

interface Tabla {
  readonly tabla: string
  readonly columnas: readonly string[]
  /** Whose row each of its rows hangs on, accounts apart: those may be somebody's in several restaurants. */
  readonly padres: readonly { readonly tabla: string; readonly suyas: string; readonly llave: string }[]
}

/** What the conditions of all others read. */
const RAICES = [
  ['public.companies', 'id = $1'],
  ['public.branches', 'company_id = $1'],
] as const
/** Rows that only mention a restaurant, and stay without it. */
const MENCIONES = ['public.platform_audit']

/**
 * Finds out from the tables themselves which rows are a restaurant's: those that name it or one of its branches, and those
 * that hang on such a row. A table comes behind the ones that its condition reads. The rest belongs to no restaurant.
 */
export async function leerPertenencias(
  tx: Ejecutor,
): Promise<{ readonly suyas: readonly Pertenencia[]; readonly deNadie: readonly string[] }> {
  const tablas = await tx.consultar<Tabla>(`
    select format('%I.%I', n.nspname, c.relname) as tabla,
      (select array_agg(a.attname::text) from pg_attribute a where a.attrelid = c.oid and a.attnum > 0) as columnas,
      coalesce((
        select json_agg(json_build_object('tabla', format('%I.%I', pn.nspname, p.relname),
          'suyas', (select string_agg(quote_ident(a.attname), ', ' order by o) from unnest(r.conkey) with ordinality k (n, o)
            join pg_attribute a on a.attrelid = r.conrelid and a.attnum = k.n),
          'llave', (select string_agg(quote_ident(a.attname), ', ' order by o) from unnest(r.confkey) with ordinality k (n, o)
            join pg_attribute a on a.attrelid = r.confrelid and a.attnum = k.n)) order by r.conname)
        from pg_constraint r join pg_class p on p.oid = r.confrelid join pg_namespace pn on pn.oid = p.relnamespace
        where r.conrelid = c.oid and r.contype = 'f' and pn.nspname <> 'auth' and r.confrelid <> r.conrelid), '[]') as padres
    from pg_class c join pg_namespace n on n.oid = c.relnamespace
    where c.relkind = 'r' and n.nspname in ('public', 'privado')
    order by 1`)
  const condiciones = new Map<string, string>(RAICES)
  let faltan = tablas.filter(({ tabla }) => !condiciones.has(tabla) && !MENCIONES.includes(tabla))
  for (let halladas = -1; halladas !== condiciones.size; ) {
    halladas = condiciones.size
    faltan = faltan.filter(({ tabla, columnas, padres }) => {
      const condicion = condicionDe(columnas, padres, condiciones)
      if (condicion) condiciones.set(tabla, condicion)
      return !condicion
    })
  }
  return {
    suyas: [...condiciones].map(([tabla, condicion]) => ({ tabla, condicion })),
    deNadie: faltan.map(({ tabla }) => tabla),
  }
}

function condicionDe(
  columnas: readonly string[],
  padres: Tabla['padres'],
  condiciones: ReadonlyMap<string, string>,
): string | undefined {
  if (columnas.includes('company_id')) return 'company_id = $1'
  if (columnas.includes('branch_id')) {
    return 'branch_id in (select id from public.branches where company_id = $1)'
  }
  const padre = padres.find(({ tabla }) => condiciones.has(tabla))
  return (
    padre &&
    `(${padre.suyas}) in (select ${padre.llave} from ${padre.tabla} where ${condiciones.get(padre.tabla)})`
  )
}
