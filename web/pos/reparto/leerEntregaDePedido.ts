import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

export type Entrega = Pick<Fila<'delivery_assignments'>, 'id' | 'driver_id' | 'status'>

/** Who has an order and how far he is, as whoever hands it out sees it. */
interface EntregaDePedido {
  readonly cancelado: boolean
  readonly entrega: Entrega | null
}

export async function leerEntregaDePedido(orderId: string): Promise<EntregaDePedido> {
  const { data } = await clienteBackend
    .from('orders')
    .select('status, delivery_assignments (id, driver_id, status)')
    .eq('id', orderId)
    .abortSignal(limiteDeEspera())
    .single()
    .throwOnError()
  return { cancelado: data.status === 'cancelado', entrega: data.delivery_assignments }
}
