import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/**
 * Gives an order to a driver, also one that is paid. A delivery that another driver had already started begins anew. It
 * throws when it fails.
 */
export async function asignarPedido(orderId: string, driverId: string, branchId: string): Promise<void> {
  const limite = limiteDeEspera()
  const { data: asignacion } = await clienteBackend
    .from('delivery_assignments')
    .select('id, driver_id, status')
    .eq('order_id', orderId)
    .abortSignal(limite)
    .maybeSingle()
    .throwOnError()
  // A driver may be chosen again because the first answer got lost: he may be on the way by now, and stays so. A driver
  // who has already delivered is chosen again because the order has to be brought once more.
  const yaLoLleva = asignacion?.driver_id === driverId && asignacion.status === 'en_route'
  if (asignacion && !yaLoLleva) {
    await clienteBackend
      .from('delivery_assignments')
      .update({ driver_id: driverId, status: 'assigned' })
      .eq('id', asignacion.id)
      .select('id')
      .abortSignal(limite)
      // A write that the policies keep from every row is no error by itself.
      .single()
      .throwOnError()
  } else if (!asignacion) {
    await clienteBackend
      .from('delivery_assignments')
      .insert({ order_id: orderId, driver_id: driverId, status: 'assigned', branch_id: branchId })
      .abortSignal(limite)
      .throwOnError()
  }
}
