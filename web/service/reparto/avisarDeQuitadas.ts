import { accesoEntregas } from '@/service/reparto/accesoEntregas.ts'
import type { Entrega } from '@/service/reparto/Entrega.ts'
import { avisar } from '@/ui/avisos.tsx'

/**
 * Tells the driver which deliveries somebody else took off the list. On the road with the food in hand, an empty list
 * alone would send him to the customer or leave him standing.
 */
export async function avisarDeQuitadas(quitadas: readonly Entrega[]): Promise<void> {
  for (const { id, order } of quitadas) {
    const { status, error } = await accesoEntregas.leerEstado(id)
    if (error || (status !== null && status !== 'cancelled')) continue
    avisar.alerta(order.customer_name || `Pedido #${order.order_number}`, {
      descripcion: status ? 'La entrega fue cancelada.' : 'La entrega ya no está asignada a ti.',
      // Where he has pressed something for it without signal, the queue tells of it, too.
      sobre: id,
      // The phone is in a pocket for half the way.
      duracionMs: Number.POSITIVE_INFINITY,
    })
  }
}
