import type { Fila } from '@/core/backend/Fila.ts'
import { formatearCostoUnidad } from '@/core/cantidades/unidades.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { seParece } from '@/core/dinero/seParece.ts'
import type { BodegaLeida } from '@/inventory/bodega/BodegaLeida.ts'
import type { LineaInsumo, RenglonInsumo } from '@/inventory/bodega/LineaInsumo.ts'
import { leerCosto, leerNumero } from '@/ui/leerNumero.ts'

export type Compra = Pick<
  Fila<'bodega_compras'>,
  'id' | 'folio' | 'fecha' | 'factura' | 'notas' | 'total'
> & {
  readonly supplier: { readonly name: string } | null
  readonly items: readonly (Pick<Fila<'bodega_compra_items'>, 'id' | 'cantidad' | 'costo_unitario'> & {
    readonly ingredient: { readonly name: string; readonly unit: string }
  })[]
}

/** Quantity and cost are typed in the same unit. */
export function totalDeCompra(lineas: readonly LineaInsumo[]): number {
  return redondearCentavos(
    lineas.reduce((suma, { cantidad, costo }) => suma + (leerNumero(cantidad) * leerCosto(costo) || 0), 0),
  )
}

/**
 * What is nothing like the warehouse's average, in words, or like what the ingredient cost before the warehouse had any. The next
 * branch pays by that average, and a total that was typed as the price of a kilo stays in it.
 */
export function costosRaros(
  renglones: readonly RenglonInsumo[],
  { insumos, existencias }: Pick<BodegaLeida, 'insumos' | 'existencias'>,
): string[] {
  return renglones.flatMap(({ ingredient_id, costo_unitario }) => {
    const { costo_promedio } = existencias.find((una) => una.ingredient_id === ingredient_id) ?? {}
    const insumo = insumos.find(({ id }) => id === ingredient_id)
    const usual = costo_promedio || insumo?.cost_per_unit
    if (!insumo || seParece(costo_unitario, usual)) return []
    const [escrito, antes] = [costo_unitario, usual].map((costo) => formatearCostoUnidad(costo, insumo.unit))
    return [`${insumo.name}: ${escrito}; ${costo_promedio ? 'el promedio es' : 'costaba'} ${antes}`]
  })
}
