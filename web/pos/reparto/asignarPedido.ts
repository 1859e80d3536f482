import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/**
 * Gives an order to a driver. A delivery that another driver had already started begins anew. It throws when it fails;
 * called again, it takes up where it stopped.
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
      .update({
        driver_id: driverId,
        assigned_at: momentoServidor(),
        status: 'assigned',
        started_at: null,
        delivered_at: null,
      })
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
  await clienteBackend
    .from('orders')
    .update({ driver_id: driverId })
    .eq('id', orderId)
    .select('id')
    .abortSignal(limite)
    .single()
    .throwOnError()
}
