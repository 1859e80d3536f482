import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { MovimientoStock } from '@/inventory/movimientos/MovimientoStock.ts'

const LOS_ULTIMOS = 100

export async function leerMovimientosStock(branchId: string | null): Promise<MovimientoStock[]> {
  const consulta = clienteBackend.from('stock_movements').select('*, ingredient:ingredients(name, unit)')
  const { data } = await (branchId ? consulta.eq('branch_id', branchId) : consulta)
    .order('created_at', { ascending: false })
    .limit(LOS_ULTIMOS)
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data
}
