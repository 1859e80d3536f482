/*
 * Reads the latest stock movements and signs their notes with the names of those who made them.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { conFirma, leerNombres } from '@/core/sucursal/leerNombres.ts'
import type { MovimientoStock } from '@/inventory/movimientos/MovimientoStock.ts'

const LOS_ULTIMOS = 100

export async function leerMovimientosStock(branchId: string | null): Promise<MovimientoStock[]> {
  // Without a branch no branch filter is applied.
  const consulta = clienteBackend.from('stock_movements').select('*, ingredient:ingredients(name, unit)')
  // Sorting newest first is what makes the limit keep the latest 100 and not any 100.
  const { data } = await (branchId ? consulta.eq('branch_id', branchId) : consulta)
    .order('created_at', { ascending: false })
    .limit(LOS_ULTIMOS)
    .abortSignal(limiteDeEspera())
    .throwOnError()
  // A sale was written down by the till, whoever stood there.
  const autorDe = ({ quien, movement_type }: (typeof data)[number]) =>
    movement_type === 'venta' ? null : quien
  // Movements without an author, sales among them, drop out here, so no name is looked up for
  // them.
  const nombres = await leerNombres(data.flatMap((movimiento) => autorDe(movimiento) ?? []))
  return data.map((movimiento) => ({
    ...movimiento,
    notes: conFirma(movimiento.notes, nombres.get(autorDe(movimiento) ?? '')),
  }))
}
