import type { Ingrediente } from '@/menu/recetas/costoDeReceta.ts'

/** A line of a recipe as it is typed. */
export interface Renglon {
  readonly id: string
  /** Null until one was chosen. */
  readonly ingredient_id: string | null
  readonly quantityInput: string
}

/** Digits with one mark at most: anything else is not taken. A comma is, to be refused: without it "0,5" would be 5. */
export const esCantidad = (texto: string) => /^\d*[.,]?\d*$/.test(texto)

/** The lines that say something. */
export function ingredientesDe(renglones: readonly Renglon[]): Ingrediente[] {
  return renglones.flatMap(({ ingredient_id, quantityInput }) => {
    const quantity = Number(quantityInput)
    return ingredient_id && quantity > 0 ? [{ ingredient_id, quantity }] : []
  })
}
