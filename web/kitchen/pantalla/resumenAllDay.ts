/*
 * Adds up by product name the quantities of all dishes not crossed off, and lists them largest
 * first with their grand total.
 */
import type { ComandaPantalla } from '@/kitchen/comandas/ComandaPantalla.ts'

export interface ResumenAllDay {
  readonly piezas: number
  readonly platillos: readonly { readonly nombre: string; readonly cantidad: number }[]
}

/** What is still to be made, over all rounds. */
export function resumenAllDay(
  comandas: readonly ComandaPantalla[],
  tachados: ReadonlySet<string>,
): ResumenAllDay {
  const totales = new Map<string, number>()
  for (const { id, product_name, quantity } of comandas.flatMap(({ items }) => items)) {
    // Items of 2 and 3 with the same name become one entry of 5, while crossing off goes by item
    // id.
    if (!tachados.has(id)) totales.set(product_name, (totales.get(product_name) ?? 0) + quantity)
  }
  const platillos = Array.from(totales, ([nombre, cantidad]) => ({ nombre, cantidad })).sort(
    (uno, otro) => otro.cantidad - uno.cantidad,
  )
  return { platillos, piezas: platillos.reduce((suma, { cantidad }) => suma + cantidad, 0) }
}
