import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { esImporte, leerImporte } from '@/ui/importe.ts'

/** A way to order a dish, with the whole price of the dish that way. */
export interface Proteina {
  readonly id: string
  readonly name: string
  readonly price: number
  /** Offered now. */
  readonly is_active: boolean
}

/** The next protein as it is typed. */
export interface ProteinaEscrita {
  readonly nombre: string
  readonly precio: string
}

export const PROTEINA_EN_BLANCO: ProteinaEscrita = { nombre: '', precio: '' }

/** The list with what was typed at its end; null when that lacks a part. */
export function conProteina(
  proteinas: readonly Proteina[],
  { nombre, precio }: ProteinaEscrita,
): readonly Proteina[] | null {
  const name = nombre.trim()
  if (!name || !esImporte(precio)) return null
  return [...proteinas, { id: nuevoUuid(), name, price: leerImporte(precio), is_active: true }]
}

/** What a dish costs at least; null when no protein is offered, so that the dish has a price of its own. */
export function precioDesdeProteinas(proteinas: readonly Proteina[]): number | null {
  const precios = proteinas.filter(({ is_active }) => is_active).map(({ price }) => price)
  return precios.length > 0 ? Math.min(...precios) : null
}
