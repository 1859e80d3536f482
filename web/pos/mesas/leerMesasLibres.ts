import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { ESTADOS_ABIERTOS } from '@/pos/cuentas/estadosAbiertos.ts'

/** The tables without an open order, whatever state they are stored with. */
export async function leerMesasLibres(branchId: string): Promise<Fila<'restaurant_tables'>[]> {
  const [mesas, pedidos] = await Promise.all([
    clienteBackend
      .from('restaurant_tables')
      .select('*')
      .eq('branch_id', branchId)
      .order('table_number')
      .abortSignal(limiteDeEspera())
      .throwOnError(),
    clienteBackend
      .from('orders')
      .select('table_id')
      .eq('branch_id', branchId)
      .in('status', ESTADOS_ABIERTOS)
      .not('table_id', 'is', null)
      .abortSignal(limiteDeEspera())
      .throwOnError(),
  ])
  const ocupadas = new Set(pedidos.data.map(({ table_id }) => table_id))
  return mesas.data.filter(({ id }) => !ocupadas.has(id))
}
