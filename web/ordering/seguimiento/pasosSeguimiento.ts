/*
 * Builds four steps whose positions match the numbers 0 to 3 in PASOS_ESTADO, so their order must
 * not change. The third one varies: by order_type and, for a delivery, by the state of its driver.
 */
import { Bike, ChefHat, PartyPopper, ReceiptText, ShoppingBag } from 'lucide-react'
import type { EntregaDelPedido } from '@/ordering/seguimiento/avancePedido.ts'
import type { PasoDelPedido } from '@/ordering/seguimiento/PasoDelPedido.ts'
import type { PedidoSeguido } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import { dondeSeRecoge } from '@/ordering/seguimiento/textosDelPedido.ts'

/** What customers read of their own order's way. */
export function pasosSeguimiento({ order_type, delivery, branch }: PedidoSeguido): readonly PasoDelPedido[] {
  const aDomicilio = order_type === 'delivery'
  // Null for a delivery and for a branch without a name; the spread below then adds no texto.
  const donde = aDomicilio ? null : dondeSeRecoge(branch)
  return [
    { clave: 'pendiente', etiqueta: 'Pedido recibido', icono: ReceiptText },
    { clave: 'preparando', etiqueta: 'En preparación', icono: ChefHat },
    {
      clave: 'preparado',
      etiqueta: aDomicilio ? etiquetaListoReparto(delivery) : 'Listo para recoger',
      icono: aDomicilio ? Bike : ShoppingBag,
      ...(donde && { texto: `Pasa por él a ${donde}` }),
    },
    { clave: 'pagado', etiqueta: 'Entregado', icono: PartyPopper },
  ]
}

/** What a delivery that has left the kitchen waits for. */
export function etiquetaListoReparto(entrega: EntregaDelPedido | null | undefined): string {
  // No delivery and a cancelled one both reach the default, so both read as waiting for a driver.
  switch (entrega?.status) {
    case 'en_route':
    case 'delivered':
      return 'En camino'
    case 'assigned':
      return 'Listo · repartidor asignado'
    default:
      return 'Listo · esperando repartidor'
  }
}
