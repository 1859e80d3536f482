interface VentaDeMuestra {
  readonly monto: number
  readonly pedidos: number
  /** How many sales have come in. */
  readonly vez: number
}

export const VENTA_INICIAL: VentaDeMuestra = { monto: 8640, pedidos: 37, vez: 0 }
const ALZAS = [312, 189, 456, 274, 398, 225]

/** The next sale of a day that begins anew before it gets too good to be true. */
export function siguienteVenta({ monto, pedidos, vez }: VentaDeMuestra): VentaDeMuestra {
  const suma = monto + (ALZAS[vez % ALZAS.length] ?? 0)
  return {
    monto: suma > 14_800 ? VENTA_INICIAL.monto : suma,
    pedidos: pedidos >= 60 ? VENTA_INICIAL.pedidos : pedidos + 1,
    vez: vez + 1,
  }
}
