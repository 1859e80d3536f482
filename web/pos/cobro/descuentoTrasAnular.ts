import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { redondearParte } from '@/core/dinero/redondearParte.ts'
import { descuentoLibre } from '@/pos/cobro/calcularDescuento.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'

type Rebaja = Pick<PedidoAbierto, 'discount_amount' | 'club_usado'>

/**
 * What is taken off an order once a void has left it with this total. The backend reckons the same when the void gets
 * there: a charge that follows it would otherwise bring a discount that nobody has allowed.
 */
export function descuentoTrasAnular(
  pedido: Rebaja & Pick<PedidoAbierto, 'total' | 'delivery_fee'>,
  total: number,
): Rebaja {
  const platillos = redondearCentavos(pedido.total - pedido.delivery_fee)
  const quedan = Math.max(0, redondearCentavos(total - pedido.delivery_fee))
  const descuento = redondearCentavos(pedido.discount_amount - pedido.club_usado)
  const enProporcion = platillos > 0 ? redondearParte((descuento * quedan) / platillos) : 0
  const queda = Math.min(descuento, quedan, Math.max(descuentoLibre(quedan), enProporcion))
  const club_usado = Math.min(pedido.club_usado, redondearCentavos(quedan - queda))
  return { discount_amount: redondearCentavos(queda + club_usado), club_usado }
}
