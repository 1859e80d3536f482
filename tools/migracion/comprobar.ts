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
