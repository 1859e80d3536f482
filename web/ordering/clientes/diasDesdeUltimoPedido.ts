const DIA_MS = 86_400_000

/** Whole days since an order; null for a customer without one. */
export function diasDesdeUltimoPedido(fecha: string | null | undefined, ahora: number): number | null {
  return fecha ? Math.floor((ahora - Date.parse(fecha)) / DIA_MS) : null
}
