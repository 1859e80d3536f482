import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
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

/**
 * The list with what was typed at its end; null when that lacks a part. One that is there gets the typed price, and one of the
 * `guardadas` that was taken out comes back as the same: carts and open tickets name it by its id.
 */
export function conProteina(
  proteinas: readonly Proteina[],
  { nombre, precio }: ProteinaEscrita,
  guardadas: readonly Proteina[],
): readonly Proteina[] | null {
  const name = nombre.trim()
  if (!name || !esImporte(precio)) return null
  const cambios = { price: leerImporte(precio), is_active: true }
  const esEsta = (otra: Proteina) => normalizarBusqueda(otra.name) === normalizarBusqueda(name)
  if (proteinas.some(esEsta)) return proteinas.map((una) => (esEsta(una) ? { ...una, ...cambios } : una))
  return [...proteinas, { ...(guardadas.find(esEsta) ?? { id: nuevoUuid(), name }), ...cambios }]
}

/** What a dish costs at least; null when no protein is offered, so that the dish has a price of its own. */
export function precioDesdeProteinas(proteinas: readonly Proteina[]): number | null {
  const precios = proteinas.filter(({ is_active }) => is_active).map(({ price }) => price)
  return precios.length > 0 ? Math.min(...precios) : null
}
