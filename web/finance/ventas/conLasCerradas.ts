import { clienteBackend } from '@/core/backend/clienteBackend.ts'

export interface SucursalConNombre {
  readonly id: string
  readonly name: string
  readonly timezone: string | null
}

/** All branches of the restaurant, also those that have been switched off: what they sold stays sold. */
export async function conLasCerradas(
  abiertas: readonly SucursalConNombre[],
): Promise<readonly SucursalConNombre[]> {
  const { data } = await clienteBackend
    .from('branches')
    .select('id, name, timezone')
    .order('display_order')
    .order('id')
    .throwOnError()
  const vistas = new Set(abiertas.map(({ id }) => id))
  return [...abiertas, ...data.filter(({ id }) => !vistas.has(id))]
}
