import type { Articulo } from '@/admin/manuales/Articulo.ts'

interface Filtros {
  /** Null lets every category through. */
  readonly categoria: string | null
  readonly busqueda: string
  readonly esAdmin: boolean
}

/** The articles to list. What is looked for counts as it was typed, accents and spaces included, in any case. */
export function articulosVisibles(
  articulos: readonly Articulo[],
  { categoria, busqueda, esAdmin }: Filtros,
): Articulo[] {
  const buscado = busqueda.toLowerCase()
  return articulos.filter(
    ({ category_id, title, content, is_published }) =>
      (!categoria || category_id === categoria) &&
      (title.toLowerCase().includes(buscado) || content.toLowerCase().includes(buscado)) &&
      (esAdmin || is_published),
  )
}
