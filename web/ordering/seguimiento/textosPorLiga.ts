/*
 * Puts an order into words for whoever opens its link: a headline and four steps. The headline
 * takes its stage from avancePedido, while the steps are worded from order_type, delivery and
 * branch, with none marked as current. Their positions must keep matching the paso numbers 0 to 3.
 */
import { Bike, ChefHat, PartyPopper, ReceiptText, ShoppingBag } from 'lucide-react'
import { avancePedido } from '@/ordering/seguimiento/avancePedido.ts'
import type { PasoDelPedido } from '@/ordering/seguimiento/PasoDelPedido.ts'
import type { PedidoPorLiga } from '@/ordering/seguimiento/PedidoPorLiga.ts'
import { dondeSeRecoge } from '@/ordering/seguimiento/textosDelPedido.ts'

/** Says in one line where the food is: the same as the lit one of its steps. */
export function tituloPorLiga(pedido: PedidoPorLiga): string {
  // Has to come first: avancePedido does not know this state and would count it as step 0, which
  // reads as just received.
  if (pedido.status === 'cancelado') return 'Pedido cancelado'
  const { terminado, paso } = avancePedido(pedido)
  // "Ana Ruiz" gives "Ana"; a name of blanks gives an empty string, which counts as no name below.
  const nombre = pedido.customer_name?.trim().split(/\s+/)[0]
  if (paso === 0) return nombre ? `${nombre}, recibimos tu pedido` : 'Recibimos tu pedido'
  return `${nombre ? `${nombre}, tu` : 'Tu'} pedido ${dondeVa(pedido, terminado, paso)}`
}

/**
 * The order of the checks matters: a finished order has paso 3 and one on its way at least 2, so
 * both would be caught by the test for "está listo".
 */
function dondeVa({ order_type, delivery }: PedidoPorLiga, terminado: boolean, paso: number): string {
  const aDomicilio = order_type === 'delivery'
  if (terminado) return aDomicilio ? 'fue entregado' : 'fue recogido'
  if (aDomicilio && delivery?.status === 'en_route') return 'va en camino'
  if (paso >= 2) return aDomicilio ? 'está listo' : 'está listo para recoger'
  return 'se está preparando'
}

export function pasosPorLiga(pedido: PedidoPorLiga): readonly PasoDelPedido[] {
  const aDomicilio = pedido.order_type === 'delivery'
  return [
    {
      clave: 'recibido',
      etiqueta: 'Recibido',
      texto: 'Confirmamos tu pedido',
      icono: ReceiptText,
    },
    {
      clave: 'preparando',
      etiqueta: 'En preparación',
      texto: 'La cocina está en ello 🍽️',
      icono: ChefHat,
    },
    { clave: 'listo', ...(aDomicilio ? listoParaLlevar(pedido) : listoParaRecoger(pedido)) },
    {
      clave: 'entregado',
      etiqueta: aDomicilio ? 'Entregado' : 'Recogido',
      texto: '¡Buen provecho! 🎉',
      icono: PartyPopper,
    },
  ]
}

function listoParaLlevar({ delivery }: PedidoPorLiga): Omit<PasoDelPedido, 'clave'> {
  if (delivery?.status === 'en_route') {
    return { etiqueta: 'En camino', texto: 'Tu pedido va hacia ti 🛵', icono: Bike }
  }
  const texto =
    delivery?.status === 'assigned' ? 'Repartidor asignado, sale en breve' : 'Esperando repartidor'
  return { etiqueta: 'Listo', texto, icono: Bike }
}

function listoParaRecoger({ branch }: PedidoPorLiga): Omit<PasoDelPedido, 'clave'> {
  // A branch without a name still leaves a whole sentence.
  const donde = dondeSeRecoge(branch) ?? 'la sucursal'
  return { etiqueta: 'Listo para recoger', texto: `Pasa por él a ${donde} 🏪`, icono: ShoppingBag }
}
