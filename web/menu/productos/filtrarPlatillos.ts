import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
import { seVendeEn } from '@/menu/disponibilidad/seVendeEn.ts'
import type { Platillo } from '@/menu/productos/Platillo.ts'

export type EstadoPlatillo = 'all' | 'apagados' | 'sin_foto' | 'sin_receta' | 'con_promo'
export type OrdenPlatillos = 'name' | 'price_asc' | 'price_desc' | 'margin_asc' | 'margin_desc'

export interface FiltrosPlatillos {
  readonly busqueda: string
  /** A category's id, or "all". */
  readonly categoria: string
  /** A preparation area's id, "all", or "none" for what no area of the branch makes. */
  readonly estacion: string
  readonly estado: EstadoPlatillo
  readonly orden: OrdenPlatillos
}

export const SIN_FILTROS = { busqueda: '', categoria: 'all', estacion: 'all', estado: 'all' } as const

export function hayFiltros({ busqueda, categoria, estacion, estado }: FiltrosPlatillos): boolean {
  return busqueda !== '' || categoria !== 'all' || estacion !== 'all' || estado !== 'all'
}

/** Units sold lately, by product. */
export type Vendidos = Readonly<Record<string, number>>

export function pasaEstado(platillo: Platillo, estado: EstadoPlatillo, sucursal: string | null): boolean {
  switch (estado) {
    case 'all':
      return true
    case 'apagados':
      return !seVendeEn(platillo.producto, sucursal)
    case 'sin_foto':
      return !platillo.producto.image_url
    case 'sin_receta':
      return !platillo.conReceta
    case 'con_promo':
      return platillo.promociones.length > 0
  }
}

/** What the list shows, in its order. Those without a recipe begin with what sells most: their recipes tell most. */
export function filtrarPlatillos(
  platillos: readonly Platillo[],
  { busqueda, categoria, estacion, estado, orden }: FiltrosPlatillos,
  sucursal: string | null,
  vendidos: Vendidos,
): Platillo[] {
  const palabras = normalizarBusqueda(busqueda).split(/\s+/).filter(Boolean)
  const elegidos = platillos.filter((platillo) => {
    const { producto, estaciones } = platillo
    return (
      palabras.every((palabra) => platillo.texto.includes(palabra)) &&
      (categoria === 'all' || producto.category_id === categoria) &&
      (estacion === 'all' ||
        (estacion === 'none' ? estaciones.length === 0 : estaciones.some(({ id }) => id === estacion))) &&
      pasaEstado(platillo, estado, sucursal)
    )
  })
  return elegidos.sort(
    estado === 'sin_receta'
      ? (uno, otro) => (vendidos[otro.producto.id] ?? 0) - (vendidos[uno.producto.id] ?? 0)
      : COMPARACIONES[orden],
  )
}

type Comparacion = (uno: Platillo, otro: Platillo) => number

const porNombre = new Intl.Collator('es').compare
const porPrecio: Comparacion = (uno, otro) => uno.producto.price - otro.producto.price
/** Compares by the money that a sale leaves, not by its share of the price. */
const porMargen: Comparacion = (uno, otro) =>
  uno.producto.price - uno.costo - (otro.producto.price - otro.costo)

const COMPARACIONES: Readonly<Record<OrdenPlatillos, Comparacion>> = {
  name: (uno, otro) => porNombre(uno.producto.name, otro.producto.name),
  price_asc: porPrecio,
  price_desc: (uno, otro) => porPrecio(otro, uno),
  margin_asc: porMargen,
  margin_desc: (uno, otro) => porMargen(otro, uno),
}

/** How much of what was sold has a recipe, in whole percent; null when nothing was sold. */
export function coberturaDeRecetas(platillos: readonly Platillo[], vendidos: Vendidos): number | null {
  const todos = Object.values(vendidos).reduce((suma, cuantos) => suma + cuantos, 0)
  if (todos === 0) return null
  const conReceta = platillos.reduce(
    (suma, { producto, conReceta }) => (conReceta ? suma + (vendidos[producto.id] ?? 0) : suma),
    0,
  )
  return Math.round((conReceta / todos) * 100)
}
