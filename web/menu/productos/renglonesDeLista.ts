/*
 * Flattens category titles and dishes into one array of tagged rows, so that a single list can
 * draw both by looking at tipo.
 */
import { agrupar } from '@/core/colecciones/agrupar.ts'
import type { Categoria } from '@/menu/carta/leerCarta.ts'
import type { FiltrosPlatillos } from '@/menu/productos/filtrarPlatillos.ts'
import type { Platillo } from '@/menu/productos/Platillo.ts'

type RenglonDeLista =
  | { readonly tipo: 'titulo'; readonly clave: string; readonly texto: string }
  | { readonly tipo: 'platillo'; readonly clave: string; readonly platillo: Platillo }

/** The list's rows from top to bottom. In the menu's own order, each category begins with its name. */
export function renglonesDeLista(
  platillos: readonly Platillo[],
  categorias: readonly Categoria[],
  { orden, estado }: Pick<FiltrosPlatillos, 'orden' | 'estado'>,
): RenglonDeLista[] {
  // Any other order, and the sin_receta state, gives the dishes just as they came, without titles.
  if (orden !== 'name' || estado === 'sin_receta') return platillos.map(renglon)
  const porCategoria = agrupar(platillos, ({ producto }) => producto.category_id)
  return categorias.flatMap(({ id, name }): RenglonDeLista[] => {
    const suyos = porCategoria.get(id)
    // A category with no dishes here adds no title. One with three adds four rows, and its title
    // ends in "· 3".
    if (!suyos) return []
    return [{ tipo: 'titulo', clave: id, texto: `${name} · ${suyos.length}` }, ...suyos.map(renglon)]
  })
}

function renglon(platillo: Platillo): RenglonDeLista {
  return { tipo: 'platillo', clave: platillo.producto.id, platillo }
}
