/*
 * Turns orders into accounts and works out how much money came in by each way to pay. Each paid
 * order is split into parts, and the parts of an account are then merged by method.
 */
import type { Fila } from '@/core/backend/Fila.ts'
import { agrupar } from '@/core/colecciones/agrupar.ts'
import { agruparVentas, type CuentaVendida, type PedidoVendido } from '@/inventory/cuentas/CuentaVendida.ts'

export type PedidoReporte = PedidoVendido &
  Pick<Fila<'orders'>, 'paid_online'> & {
    /**
     * Used just for orders paid in several ways.
     */
    readonly order_payments: readonly { readonly metodo: string; readonly monto: number }[]
  }

interface ParteCobrada {
  readonly metodo: string
  /** Tip included. */
  readonly cobrado: number
}

export interface CuentaReporte extends CuentaVendida<PedidoReporte> {
  readonly partes: readonly ParteCobrada[]
}

/** The accounts with what each way to pay brought. */
export function agruparCuentasReporte(pedidos: readonly PedidoReporte[]): CuentaReporte[] {
  // The account takes its method from its first order, so it needs at least one. Orders in any
  // other state than "pagado" add nothing to the parts.
  return agruparVentas(pedidos).map((cuenta) => ({
    ...cuenta,
    paymentMethod: metodoDe(cuenta.orders[0]),
    partes: sumarPartes(cuenta.orders.filter(({ status }) => status === 'pagado').flatMap(partesDe)),
  }))
}

/**
 * An online payment wins over whatever payment_method says.
 */
const metodoDe = ({ paid_online, payment_method }: PedidoReporte) =>
  paid_online ? 'tarjeta_web' : payment_method

function partesDe(pedido: PedidoReporte): ParteCobrada[] {
  const metodo = metodoDe(pedido)
  // A mixed order without recorded payments falls through and counts whole under "mixto".
  if (metodo === 'mixto' && pedido.order_payments.length > 0) {
    return pedido.order_payments.map((pago) => ({ metodo: pago.metodo, cobrado: pago.monto }))
  }
  // A total of 200 with 20 off and a tip of 15 gives 195.
  const cobrado = pedido.total - pedido.discount_amount + pedido.tips
  return [{ metodo: metodo ?? 'sin método', cobrado }]
}

function sumarPartes(partes: readonly ParteCobrada[]): readonly ParteCobrada[] {
  if (partes.length < 2) return partes
  return [...agrupar(partes, ({ metodo }) => metodo)].map(([metodo, suyas]) => ({
    metodo,
    cobrado: suyas.reduce((suma, { cobrado }) => suma + cobrado, 0),
  }))
}
