import { ajustar, CATEGORIA_GENERAL, type FilaMenuCsv, LARGOS } from '@/menu/importar/FilaMenuCsv.ts'
import { leerPrecio } from '@/menu/importar/leerPrecio.ts'

/** A dish as somebody types it. */
export interface PlatilloEscrito {
  readonly name: string
  readonly category: string
  readonly precioTxt: string
  readonly description: string
}

export const PLATILLO_VACIO: PlatilloEscrito = { name: '', category: '', precioTxt: '', description: '' }

/** Whether the row is meant as a dish but has no price that can be sold. */
export const faltaPrecio = ({ name, precioTxt }: PlatilloEscrito): boolean =>
  Boolean(name.trim()) && leerPrecio(precioTxt) === null

/**
 * The typed dishes for the menu, or what keeps them from it. Rows without a name don't count; those without a category
 * go into `categoriaUsual`.
 */
export function leerEscritos(
  escritos: readonly PlatilloEscrito[],
  categoriaUsual = CATEGORIA_GENERAL,
): { readonly filas: readonly FilaMenuCsv[] } | { readonly aviso: string } {
  const filas: FilaMenuCsv[] = []
  const sinPrecio: string[] = []
  const conOtraCosa: string[] = []
  for (const { name, category, precioTxt, description } of escritos) {
    const nombre = name.trim()
    if (!nombre) continue
    const price = leerPrecio(precioTxt)
    if (price === null) (precioTxt.trim() ? conOtraCosa : sinPrecio).push(nombre)
    else {
      filas.push({
        name: ajustar(nombre, LARGOS.name),
        category: ajustar(category, LARGOS.category) || categoriaUsual,
        price,
        description: ajustar(description, LARGOS.description),
      })
    }
  }
  if (sinPrecio.length > 0) return { aviso: `Falta el precio de: ${sinPrecio.join(', ')}` }
  if (conOtraCosa.length > 0) return { aviso: `Revisa el precio de: ${conOtraCosa.join(', ')}` }
  return { filas }
}
