import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
import { agotadoEnSucursal } from '@/menu/disponibilidad/agotadoEnSucursal.ts'
import type { CategoriaPublica, ProductoPublico } from '@/site/menu/MenuPublico.ts'

/** What an agent can sell for this branch. What a buyer puts together takes more than a phone call. */
export function menuDeLlamada(
  menu: readonly CategoriaPublica[],
  sucursal: string | null,
): readonly CategoriaPublica[] {
  return menu.map((categoria) => ({
    ...categoria,
    products: categoria.products.filter(
      (producto) => !producto.se_arma && !agotadoEnSucursal(producto, sucursal),
    ),
  }))
}

/** The dishes in whose name every word occurs, first those that begin with what was typed. */
export function buscarPlatillo(
  menu: readonly CategoriaPublica[],
  buscado: string,
): readonly ProductoPublico[] {
  const texto = normalizarBusqueda(buscado).trim()
  const palabras = texto.split(/\s+/)
  const hallados = menu
    .flatMap(({ products }) => products)
    .map((producto) => ({ producto, nombre: normalizarBusqueda(producto.name) }))
    .filter(({ nombre }) => palabras.every((palabra) => nombre.includes(palabra)))
  const empieza = ({ nombre }: { readonly nombre: string }) => nombre.startsWith(texto)
  return [...hallados.filter(empieza), ...hallados.filter((uno) => !empieza(uno))].map(
    ({ producto }) => producto,
  )
}
