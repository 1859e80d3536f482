import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { BaseDatos, Ejecutor } from '../database/base.ts'
import { ErrorDeRespaldo } from '../respaldo/ErrorDeRespaldo.ts'

export interface Restaurante {
  readonly id: string
  readonly slug: string
  readonly nombre: string
  readonly pedidos: number
}

const listar = (tx: Ejecutor, condicion: string, valor: unknown): Promise<Restaurante[]> =>
  tx.consultar<Restaurante>(
    `select id, slug, name as nombre, (select count(*) from public.orders o where o.company_id = c.id) as pedidos
     from public.companies c where ${condicion} order by created_at`,
    [valor],
  )

/** The restaurant with that name in its address. */
export async function buscarRestaurante(base: BaseDatos, slug: string): Promise<Restaurante> {
  const [hallado] = await listar(base, 'slug = $1', slug)
  if (!hallado) throw new ErrorDeRespaldo(`No restaurant has the address "${slug}".`)
  return hallado
}

/** The accounts that the demo came with. */
export async function leerCuentasDeDemo(carpetaSupabase: string): Promise<readonly string[]> {
  const cuentas: readonly { id: string }[] = JSON.parse(
    await readFile(join(carpetaSupabase, 'seed/cuentas.json'), 'utf8'),
  )
  return cuentas.map(({ id }) => id)
}

/** The demo's restaurants, as long as they are there: those of its accounts, and the ones that nobody can enter. */
export async function buscarDemo(base: BaseDatos, carpetaSupabase: string): Promise<Restaurante[]> {
  const cargada = await base.consultar(`select from auth.users where id = any ($1)`, [
    await leerCuentasDeDemo(carpetaSupabase),
  ])
  if (cargada.length === 0) return []
  return listar(
    base,
    `coalesce((select bool_or(p.user_id = any ($1)) from public.profiles p where p.company_id = c.id), true)`,
    await leerCuentasDeDemo(carpetaSupabase),
  )
}
