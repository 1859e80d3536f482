import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { CobroEnCola, OperacionCola } from '@/pos/cola/OperacionCola.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { aplicarColaAPedidos } from '@/pos/offline/aplicarColaAPedidos.ts'

/** What the account came to when it was charged, before its discount and its tip. */
export function totalCobrado({ monto, propina, descuento }: CobroEnCola): number {
  return redondearCentavos(monto - propina + descuento)
}

/**
 * The orders on which nothing is left to pay once these charges count, which the backend has not booked. `ops` is all
 * that it has not taken: the customer paid for the account with the rounds and voids that wait beside the charge.
 */
export function pagadosPorCompleto(
  pedidos: readonly PedidoAbierto[],
  ops: readonly OperacionCola[],
): ReadonlySet<string> {
  const cobros = ops.flatMap((op) => (op.tipo === 'cobrar' ? op.payload : []))
  // A refused void was off the bill all the same.
  const capturadas = ops
    .filter(({ tipo }) => tipo !== 'cobrar')
    .map((op) => ({ ...op, estado: 'pendiente' as const }))
  const cuenta = aplicarColaAPedidos(pedidos, capturadas)
  const alcanza = cobros.filter((cobro) => {
    const suyos = cuenta.filter(({ id, paid_online }) => cobro.order_ids.includes(id) && !paid_online)
    const pedido = suyos.reduce((suma, { total, club_usado }) => suma + Number(total) - Number(club_usado), 0)
    return redondearCentavos(pedido - totalCobrado(cobro)) <= 0
  })
  return new Set(alcanza.flatMap(({ order_ids }) => order_ids))
}
