/** The menu as a visitor may order from it. */
export interface CategoriaPublica {
  readonly id: string
  readonly name: string
  readonly icon: string | null
  readonly display_order: number
  /** Never empty; the house's favourites come first. */
  readonly products: readonly ProductoPublico[]
}

export interface ProductoPublico {
  readonly id: string
  readonly slug: string | null
  readonly name: string
  readonly description: string | null
  readonly price: number
  /** As somebody wrote it; `precioAnterior` tells whether it is one. */
  readonly price_before: number | null
  readonly image_url: string | null
  readonly category_id: string
  readonly is_featured: boolean
  readonly etiqueta: string | null
  /** Branches in which it is sold out today. */
  readonly no_disponible_en: readonly string[]
  /** Absent when there is nothing to choose. */
  readonly proteins?: readonly ProteinaPublica[]
  /** Whether the buyer puts the dish together out of others. */
  readonly se_arma: boolean
}

export interface ProteinaPublica {
  readonly id: string
  readonly name: string
  /** The price of the whole dish with this protein. */
  readonly price: number
}

/** What the dish costs at least. */
export function precioDesde({ price, proteins }: Pick<ProductoPublico, 'price' | 'proteins'>): number {
  return proteins?.length ? Math.min(...proteins.map((proteina) => proteina.price)) : price
}

/** The former price, where the dish now costs less: it is shown struck through beside `precio`. */
export function precioAnterior(
  { price_before }: Pick<ProductoPublico, 'price_before'>,
  precio: number,
): number | null {
  return price_before !== null && price_before > precio ? price_before : null
}

/** Whether some branch that takes orders from the site still has the dish. */
export function visibleEnWeb(
  { no_disponible_en }: Pick<ProductoPublico, 'no_disponible_en'>,
  sucursales: readonly string[],
): boolean {
  return sucursales.length === 0 || sucursales.some((sucursal) => !no_disponible_en.includes(sucursal))
}

/** The house's favourites, or simply the first dishes where it has named none. */
export function destacados(menu: readonly CategoriaPublica[], cuantos: number): readonly ProductoPublico[] {
  const platillos = menu.flatMap(({ products }) => products)
  const favoritos = platillos.filter(({ is_featured }) => is_featured)
  return (favoritos.length > 0 ? favoritos : platillos).slice(0, cuantos)
}
