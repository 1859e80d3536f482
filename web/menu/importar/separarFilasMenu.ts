import { CATEGORIA_GENERAL, type FilaMenuCsv } from '@/menu/importar/FilaMenuCsv.ts'
import type { FilaMenuIA } from '@/menu/importar/FilaMenuIA.ts'
import { leerPrecio } from '@/menu/importar/leerPrecio.ts'

export interface ProductoMenuIA extends FilaMenuCsv {
  readonly foto: string | null
}

interface FilasSeparadas {
  readonly productos: readonly ProductoMenuIA[]
  /** Rows that are included but have no price yet. */
  readonly sinPrecio: readonly FilaMenuIA[]
}

/** Of the rows that the owner wants, those that can go into the menu and those that still lack a price. */
export function separarFilasMenu(filas: readonly FilaMenuIA[]): FilasSeparadas {
  const productos: ProductoMenuIA[] = []
  const sinPrecio: FilaMenuIA[] = []
  for (const fila of filas) {
    const name = fila.nombre.trim()
    if (!fila.incluir || !name) continue
    const price = leerPrecio(fila.precio)
    if (price === null) sinPrecio.push(fila)
    else {
      productos.push({
        name,
        category: fila.categoria.trim() || CATEGORIA_GENERAL,
        price,
        description: fila.descripcion.trim(),
        foto: fila.foto,
      })
    }
  }
  return { productos, sinPrecio }
}
