import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
import type { ProductoCatalogo } from '@/pos/catalogo/ProductoCatalogo.ts'
import { porNombre } from '@/service/comanda/seccionesDelMenu.ts'

/** A dish with the words by which it is found. */
export interface ProductoBuscable {
  readonly producto: ProductoCatalogo
  readonly nombre: string
  readonly texto: string
}

export function prepararBusqueda(
  productos: readonly ProductoCatalogo[],
  categorias: readonly { readonly id: string; readonly name: string }[],
): readonly ProductoBuscable[] {
  const nombres = new Map(categorias.map(({ id, name }) => [id, name]))
  return productos.map((producto) => ({
    producto,
    nombre: normalizarBusqueda(producto.name),
    texto: normalizarBusqueda(
      [
        producto.name,
        producto.description ?? '',
        nombres.get(producto.category_id ?? '') ?? '',
        ...(producto.proteins ?? []).map(({ name }) => name),
      ].join(' '),
    ),
  }))
}

/**
 * The dishes in which every word occurs; null when nothing was asked. First those whose name begins with the first
 * word, and among equals those that have all words in their name.
 */
export function buscarEnMenu(
  buscables: readonly ProductoBuscable[],
  busqueda: string,
): readonly ProductoCatalogo[] | null {
  const palabras = normalizarBusqueda(busqueda).split(/\s+/).filter(Boolean)
  const [primera] = palabras
  if (!primera) return null
  return buscables
    .filter(({ texto }) => palabras.every((palabra) => texto.includes(palabra)))
    .map(({ producto, nombre }) => ({
      producto,
      puntos:
        (nombre.startsWith(primera) ? 0 : 2) +
        (palabras.every((palabra) => nombre.includes(palabra)) ? 0 : 1),
    }))
    .sort((uno, otro) => uno.puntos - otro.puntos || porNombre(uno.producto.name, otro.producto.name))
    .map(({ producto }) => producto)
}
