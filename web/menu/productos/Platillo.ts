import { agrupar } from '@/core/colecciones/agrupar.ts'
import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
import { areasDePlatillo } from '@/menu/areas/areasDePlatillo.ts'
import type { Carta, Estacion, Producto } from '@/menu/carta/leerCarta.ts'
import { costoDeReceta, margen } from '@/menu/recetas/costoDeReceta.ts'

/** A product with what its row in the list shows and what it is found by. */
export interface Platillo {
  readonly producto: Producto
  readonly categoria: string
  /** The areas of the branch that make it. */
  readonly estaciones: readonly Estacion[]
  /** How many proteins are offered. */
  readonly proteinas: number
  readonly promociones: readonly string[]
  readonly conReceta: boolean
  readonly costo: number
  /** In percent; null without a cost to compare with. */
  readonly margen: number | null
  /** Name and description as searches compare them. */
  readonly texto: string
}

export function platillosDeCarta(carta: Carta): Platillo[] {
  const categorias = new Map(carta.categorias.map(({ id, name }) => [id, name]))
  const insumos = new Map(carta.insumos.map((insumo) => [insumo.id, insumo]))
  const proteinas = agrupar(carta.proteinas, ({ product_id }) => product_id)
  const participaciones = agrupar(carta.participaciones, ({ product_id }) => product_id)
  const recetas = agrupar(carta.recetas, ({ product_id }) => product_id)
  return carta.productos.map((producto) => {
    const { id, name, description, price, category_id } = producto
    const areas = areasDePlatillo(producto)
    const receta = recetas.get(id)
    const costo = costoDeReceta(receta ?? [], insumos)
    return {
      producto,
      categoria: categorias.get(category_id) ?? '',
      estaciones: areas.flatMap((area) => carta.estaciones.find((estacion) => estacion.id === area) ?? []),
      proteinas: proteinas.get(id)?.length ?? 0,
      promociones: participaciones.get(id)?.map(({ promotion_id }) => promotion_id) ?? [],
      conReceta: receta !== undefined,
      costo,
      margen: costo > 0 ? margen(price, costo) : null,
      texto: normalizarBusqueda(`${name} ${description ?? ''}`),
    }
  })
}
