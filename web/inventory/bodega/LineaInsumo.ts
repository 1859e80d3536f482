import { factorDe, unidadesCaptura } from '@/core/cantidades/unidades.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { InsumoBodega } from '@/inventory/bodega/BodegaLeida.ts'
import { leerCosto, leerNumero, sonNumeros } from '@/ui/leerNumero.ts'

/** One line of a purchase or a transfer, as it is typed. */
export interface LineaInsumo {
  readonly key: string
  readonly ingredient_id: string
  readonly cantidad: string
  /** Empty means the ingredient's first unit. */
  readonly unidad: string
  /** The cost of one such unit; only purchases have one. */
  readonly costo: string
}

export const lineaVacia = (): LineaInsumo => ({
  key: nuevoUuid(),
  ingredient_id: '',
  cantidad: '',
  unidad: '',
  costo: '',
})

export const estaEscrita = ({ ingredient_id, cantidad, costo }: LineaInsumo): boolean =>
  [ingredient_id, cantidad, costo].some((texto) => texto !== '')

/** The line for another ingredient: its unit may be one that this does not have. */
export function conInsumo(linea: LineaInsumo, { id, unit }: InsumoBodega): LineaInsumo {
  return { ...linea, ingredient_id: id, unidad: unidadesCaptura(unit)[0].etiqueta }
}

export interface RenglonInsumo {
  readonly ingredient_id: string
  readonly cantidad: number
  readonly costo_unitario: number
}

/**
 * The lines that name an ingredient and a quantity, in the ingredients' own units. Null when a text is no number: left
 * out or taken for 0, it would be missing on the shelf or cost nothing.
 */
export function renglonesDe(
  lineas: readonly LineaInsumo[],
  insumos: readonly InsumoBodega[],
): RenglonInsumo[] | null {
  const elegidas = lineas.filter(({ ingredient_id }) => ingredient_id !== '')
  if (!elegidas.every(({ cantidad, costo }) => sonNumeros(cantidad, costo))) return null
  return elegidas.flatMap(({ ingredient_id, cantidad, unidad, costo }) => {
    const escrita = leerNumero(cantidad)
    const factor = factorDe(insumos.find(({ id }) => id === ingredient_id)?.unit, unidad)
    return escrita > 0
      ? [{ ingredient_id, cantidad: escrita * factor, costo_unitario: leerCosto(costo) / factor }]
      : []
  })
}
