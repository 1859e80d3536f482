import type { Ingrediente } from '@/menu/recetas/costoDeReceta.ts'
import { leerNumero } from '@/ui/leerNumero.ts'

/** A line of a recipe as it is typed. */
export interface Renglon {
  readonly id: string
  /** Null until one was chosen. */
  readonly ingredient_id: string | null
  readonly quantityInput: string
}

/** Whether a text may stand in the field: digits with one mark at most. */
export const esCantidad = (texto: string) => /^\d*[.,]?\d*$/.test(texto)

/** The lines that say something. */
export function ingredientesDe(renglones: readonly Renglon[]): Ingrediente[] {
  return renglones.flatMap(({ ingredient_id, quantityInput }) => {
    const quantity = leerNumero(quantityInput)
    return ingredient_id && quantity > 0 ? [{ ingredient_id, quantity }] : []
  })
}
