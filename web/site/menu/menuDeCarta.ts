import type { CartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { type CategoriaPublica, type ProductoPublico, visibleEnWeb } from '@/site/menu/MenuPublico.ts'
import { sucursalesWeb } from '@/site/sucursales/sucursalesWeb.ts'

/** The categories in the restaurant's order, without those of which nothing can be ordered now. */
export function menuDeCarta(carta: CartaDelSitio): readonly CategoriaPublica[] {
  const visibles = platillosDeCarta(carta).sort(
    (uno, otro) => Number(otro.is_featured) - Number(uno.is_featured),
  )
  return carta.categorias
    .map((categoria) => ({
      ...categoria,
      products: visibles.filter(({ category_id }) => category_id === categoria.id),
    }))
    .filter(({ products }) => products.length > 0)
}

/** All that some branch still has. Nothing else is offered, wherever on the site. */
export function platillosDeCarta({
  platillos,
  sucursales,
}: Pick<CartaDelSitio, 'platillos' | 'sucursales'>): ProductoPublico[] {
  const abiertas = sucursalesWeb(sucursales).map(({ id }) => id)
  return platillos
    .filter((platillo) => visibleEnWeb(platillo, abiertas))
    .map(({ proteins, ...platillo }) => ({ ...platillo, ...(proteins?.length && { proteins }) }))
}
