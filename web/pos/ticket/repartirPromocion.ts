export interface PromocionElegida {
  readonly id: string
  readonly name: string
  readonly price: number | string | null
  readonly promotion_type: string | null
}

/**
 * What each product of a promotion carries of its price: of equally cheap ones, the one chosen first is free. The backend
 * knows the same rule as `preciar`.
 */
export function repartirPromocion(
  promocion: Pick<PromocionElegida, 'price' | 'promotion_type'>,
  productos: readonly { readonly price: number | string }[],
): readonly { readonly precio: number; readonly gratis: boolean }[] {
  const precios = productos.map(({ price }) => Number(price))
  if (promocion.promotion_type === 'discount_cheapest') {
    const gratis = precios.indexOf(Math.min(...precios))
    return precios.map((precio, lugar) =>
      lugar === gratis ? { precio: 0, gratis: true } : { precio, gratis: false },
    )
  }
  return precios.map((_, lugar) => ({
    precio: lugar === 0 ? Number(promocion.price ?? 0) : 0,
    gratis: false,
  }))
}

/** A dish as the bill names it when it belongs to a promotion. */
export function nombreEnPromocion(platillo: string, promocion: string, gratis: boolean): string {
  return `${platillo} (${gratis ? 'GRATIS - ' : ''}${promocion})`
}

/** What the kitchen reads on a line of a promotion. */
export function notaDePromocion({ name }: Pick<PromocionElegida, 'name'>, nota: string | undefined): string {
  return `Promoción: ${name}${nota ? ` | ${nota}` : ''}`
}
