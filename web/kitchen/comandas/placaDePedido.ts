import { comoEnMexico } from '@/core/empresa/empresaActual.ts'
import type { PedidoCocina, Placa } from '@/kitchen/comandas/ComandaPantalla.ts'

/** From this amount on, in Mexican pesos, somebody calls a new customer of the site before anything is cooked. */
const MONTO_VERIFICACION = 700

export function necesitaVerificacion({ source, total }: Pick<PedidoCocina, 'source' | 'total'>): boolean {
  return source === 'web' && Number(total) > comoEnMexico(MONTO_VERIFICACION)
}

/** `conCompras`: customers who have paid before; null when nobody could tell. */
export function placaDePedido(pedido: PedidoCocina, conCompras: ReadonlySet<string> | null): Placa | null {
  if (!conCompras || !necesitaVerificacion(pedido)) return null
  const conocido = pedido.customer_id !== null && conCompras.has(pedido.customer_id)
  if (conocido) return 'cliente_verificado'
  // Paid food waits for no call.
  return pedido.paid_online || pedido.status === 'pagado' ? null : 'cliente_nuevo'
}
