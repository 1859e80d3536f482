import type { BaseDatos } from '../../server/database/base.ts'
import type { Objetos } from './objetos.ts'

/**
 * What a database made by all migrations has otherwise than the schemas say. Migrations are compared with them by their
 * text, which misses what a `do` block or a `cascade` did.
 */
export async function diferenciasEnBase(base: BaseDatos, { piezas }: Objetos): Promise<string[]> {
  const suyas = await base.consultar<{ llave: string; cuerpo: string | null }>(`
    with propios as (select oid from pg_namespace where nspname in ('public', 'privado', 'auth_hooks'))
    select 'function ' || pronamespace::regnamespace || '.' || proname as llave, prosrc as cuerpo
    from pg_proc where pronamespace in (select oid from propios)
    union all
    select 'view ' || relnamespace::regnamespace || '.' || relname, null
    from pg_class where relkind = 'v' and relnamespace in (select oid from propios)
    union all
    select format('policy %s on %s.%s', policyname, schemaname, tablename), null from pg_policies
    union all
    select format('trigger %s on %s.%s', t.tgname, c.relnamespace::regnamespace, c.relname), null
    from pg_trigger t join pg_class c on c.oid = t.tgrelid
    where not t.tgisinternal and t.tgfoid in (select oid from pg_proc where pronamespace in (select oid from propios))`)
  const faltan = new Set(piezas.keys())
  const faltas: string[] = []
  for (const { llave, cuerpo } of suyas) {
    const pieza = piezas.get(llave)
    if (!pieza) faltas.push(`The migrations leave this behind: ${llave}`)
    else if (!faltan.delete(llave)) faltas.push(`The migrations leave two of this: ${llave}`)
    else if (cuerpo !== null && !pieza.definicion.includes(cuerpo)) {
      faltas.push(`The migrations leave another one than the schemas say: ${llave}`)
    }
  }
  return [...faltas, ...[...faltan].map((llave) => `The migrations do not make this: ${llave}`)]
}

/**
 * What PostgreSQL would only say of a function's statements once somebody calls them: a misspelled column, a table that is gone.
 * It needs the extension plpgsql_check, which the PostgreSQL that comes along does not have; one in BASE_DE_DATOS may.
 */
export async function faltasEnFunciones(base: BaseDatos): Promise<string[]> {
  const [hay] = await base.consultar(`select from pg_available_extensions where name = 'plpgsql_check'`)
  if (!hay) return []
  await base.ejecutar('create schema revision; create extension plpgsql_check schema revision')
  const faltas = await base.consultar<{ funcion: string; linea: number | null; que: string }>(`
    select f.oid::regprocedure::text as funcion, r.lineno as linea, r.message as que
    from pg_proc f
    left join pg_trigger t on t.tgfoid = f.oid and not t.tgisinternal
    cross join lateral revision.plpgsql_check_function_tb(f.oid, coalesce(t.tgrelid, 0),
      oldtable => t.tgoldtable, newtable => t.tgnewtable, other_warnings => false, extra_warnings => false,
      performance_warnings => false, security_warnings => false) r
    where f.prolang = (select oid from pg_language where lanname = 'plpgsql')
      and f.pronamespace in (select oid from pg_namespace where nspname in ('public', 'privado', 'auth_hooks'))
      -- The schemas of the hosted service's own extensions are only there.
      and r.level = 'error' and r.sqlstate <> '3F000' and (f.prorettype <> 'trigger'::regtype or t.tgrelid is not null)
    group by 1, 2, 3 order by 1, 2`)
  return faltas.map(({ funcion, linea, que }) => `${funcion}, line ${linea}: ${que}`)
}
