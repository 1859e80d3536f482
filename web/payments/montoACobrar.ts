/**
 * Takes the discount off the total but never goes below zero: 100 − 120 gives 0. Paying online
 * leaves monto unchanged.
 */
interface Pedido {
  readonly total?: number | null
  readonly discount_amount?: number | null
  readonly paid_online?: boolean | null
}

/** What a driver collects at the door. */
export function montoACobrar(pedido: Pedido | null | undefined): { pagado: boolean; monto: number } {
  return {
    pagado: Boolean(pedido?.paid_online),
    monto: Math.max(0, (pedido?.total ?? 0) - (pedido?.discount_amount ?? 0)),
  }
}
