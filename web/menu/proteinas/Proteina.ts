/** A way to order a dish, with the whole price of the dish that way. */
export interface Proteina {
  readonly id: string
  readonly name: string
  readonly price: number
  /** Offered now. */
  readonly is_active: boolean
}

/** What a dish costs at least; null when no protein is offered, so that the dish has a price of its own. */
export function precioDesdeProteinas(proteinas: readonly Proteina[]): number | null {
  const precios = proteinas.filter(({ is_active }) => is_active).map(({ price }) => price)
  return precios.length > 0 ? Math.min(...precios) : null
}
