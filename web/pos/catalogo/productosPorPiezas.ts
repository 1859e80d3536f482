interface RenglonContado {
  readonly product_id: string | null
  readonly quantity: number | null
}

/** How many pieces of each product these lines have. */
export function contarPiezas(renglones: readonly RenglonContado[]): ReadonlyMap<string, number> {
  const piezas = new Map<string, number>()
  for (const { product_id, quantity } of renglones) {
    if (product_id) piezas.set(product_id, (piezas.get(product_id) ?? 0) + (quantity ?? 1))
  }
  return piezas
}

/** The ids of the products of these lines, that of which there were most pieces first. */
export function productosPorPiezas(renglones: readonly RenglonContado[]): string[] {
  return [...contarPiezas(renglones)].sort(([, unas], [, otras]) => otras - unas).map(([id]) => id)
}
