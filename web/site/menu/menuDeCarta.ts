import type { CartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { type CategoriaPublica, visibleEnWeb } from '@/site/menu/MenuPublico.ts'
import { lasQueTomanPedidosWeb } from '@/site/sucursales/sucursalesWeb.ts'

/** The categories in the restaurant's order, without those of which nothing can be ordered now. */
export function menuDeCarta({
  categorias,
  platillos,
  sucursales,
}: CartaDelSitio): readonly CategoriaPublica[] {
  const abiertas = lasQueTomanPedidosWeb(sucursales).map(({ id }) => id)
  const visibles = platillos
    .filter((platillo) => visibleEnWeb(platillo, abiertas))
    .map(({ proteins, ...platillo }) => ({ ...platillo, ...(proteins?.length && { proteins }) }))
    .sort((uno, otro) => Number(otro.is_featured) - Number(uno.is_featured))
  return categorias
    .map((categoria) => ({
      ...categoria,
      products: visibles.filter(({ category_id }) => category_id === categoria.id),
    }))
    .filter(({ products }) => products.length > 0)
}
