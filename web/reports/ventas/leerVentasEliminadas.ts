import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { leerNombres } from '@/core/sucursal/leerNombres.ts'

export type VentaEliminada = Omit<Fila<'deleted_sales_audit'>, 'order_ids'> & {
  /** Who deleted it; null where nobody knows any more. */
  readonly quien: string | null
}

/** Sales of these branches that somebody deleted between these moments, the latest first. */
export async function leerVentasEliminadas(
  sucursales: readonly string[],
  desde: string,
  hasta: string,
): Promise<VentaEliminada[]> {
  const { data } = await clienteBackend
    .from('deleted_sales_audit')
    .select(
      'id, branch_id, deleted_at, deleted_by, is_takeaway, table_number, justification, total, caja_cerrada',
    )
    .in('branch_id', [...sucursales])
    .gte('deleted_at', desde)
    .lte('deleted_at', hasta)
    .order('deleted_at', { ascending: false })
    .throwOnError()
  const nombres = await leerNombres(data.map(({ deleted_by }) => deleted_by))
  return data.map((venta) => ({ ...venta, quien: nombres.get(venta.deleted_by) ?? null }))
}
