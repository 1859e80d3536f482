import { agrupar } from '@/core/colecciones/agrupar.ts'
import { ajustar, LARGOS } from '@/menu/importar/FilaMenuCsv.ts'
import type { FilaMenuIA } from '@/menu/importar/FilaMenuIA.ts'

/** The rows under their categories, in the order in which those first come. */
export function agruparPorCategoria(
  filas: readonly FilaMenuIA[],
): ReadonlyMap<string, readonly FilaMenuIA[]> {
  return agrupar(filas, ({ categoria }) => categoria)
}

/** The rows with a category renamed. Renamed like another one, both become one; without a name all stays as it is. */
export function renombrarCategoria(
  filas: readonly FilaMenuIA[],
  antes: string,
  escrito: string,
): readonly FilaMenuIA[] {
  const categoria = ajustar(escrito, LARGOS.category)
  return categoria ? filas.map((fila) => (fila.categoria === antes ? { ...fila, categoria } : fila)) : filas
}
