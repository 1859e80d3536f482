import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'

interface Pedido {
  readonly total: number
  readonly delivery_fee?: number | null
  readonly order_items?: readonly { readonly subtotal: number }[] | null
}

/** Some stored totals are the products alone; the fee is added to those only. */
export function totalConEnvio(pedido: Pedido): number {
  const envio = pedido.delivery_fee ?? 0
  if (!envio) return pedido.total
  const productos = (pedido.order_items ?? []).reduce((suma, { subtotal }) => suma + subtotal, 0)
  return Math.abs(pedido.total - productos) < 0.01 ? redondearCentavos(pedido.total + envio) : pedido.total
}
