import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'

/** Codes without a label here show as they are. */
export const etiquetasMetodoPago: Readonly<Record<string, string>> = {
  efectivo: 'Efectivo',
  tarjeta: 'Tarjeta Local',
  tarjeta_web: 'Tarjeta Web',
  transferencia: 'Transferencia',
  app: 'Apps',
  mixto: 'Pago dividido',
}

interface PedidoPagado {
  readonly total: number
  readonly discount_amount?: number | null
  readonly tips?: number | null
  readonly payment_method?: string | null
  readonly paid_online?: boolean | null
  readonly order_payments?: readonly { readonly metodo: string; readonly monto: number }[] | null
}

export interface PagoDesglosado {
  readonly metodo: string
  readonly venta: number
  readonly propina: number
  readonly cobrado: number
}

/** How a paid order was paid. Each line carries its share of the tip and adds up to what it collected. */
export function desglosarPagos(pedido: PedidoPagado): PagoDesglosado[] {
  const venta = redondearCentavos(pedido.total - (pedido.discount_amount ?? 0))
  const propina = redondearCentavos(pedido.tips ?? 0)
  const cobrado = redondearCentavos(venta + propina)
  if (pedido.paid_online) return [{ metodo: 'tarjeta_web', venta, propina, cobrado }]
  const pagos = pedido.order_payments ?? []
  if (pedido.payment_method !== 'mixto' || pagos.length === 0) {
    return [{ metodo: pedido.payment_method || 'sin método', venta, propina, cobrado }]
  }
  const parteDeVenta = cobrado > 0 ? venta / cobrado : 1
  return pagos.map(({ metodo, monto }) => {
    const cobradoAqui = redondearCentavos(monto)
    const ventaAqui = redondearCentavos(cobradoAqui * parteDeVenta)
    return {
      metodo,
      venta: ventaAqui,
      propina: redondearCentavos(cobradoAqui - ventaAqui),
      cobrado: cobradoAqui,
    }
  })
}

/** What a driver collects at the door. */
export function montoACobrar(
  pedido:
    | (Pick<PedidoPagado, 'paid_online' | 'discount_amount'> & { readonly total?: number | null })
    | null
    | undefined,
): { pagado: boolean; monto: number } {
  return {
    pagado: Boolean(pedido?.paid_online),
    monto: Math.max(0, (pedido?.total ?? 0) - (pedido?.discount_amount ?? 0)),
  }
}

/** Some stored totals are the products alone; the fee is added to those only. */
export function totalConEnvio(pedido: {
  readonly total: number
  readonly delivery_fee?: number | null
  readonly order_items?: readonly { readonly subtotal: number }[] | null
}): number {
  const envio = pedido.delivery_fee ?? 0
  if (!envio) return pedido.total
  const productos = (pedido.order_items ?? []).reduce((suma, { subtotal }) => suma + subtotal, 0)
  return Math.abs(pedido.total - productos) < 0.01 ? redondearCentavos(pedido.total + envio) : pedido.total
}
