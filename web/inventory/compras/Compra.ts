import type { Fila } from '@/core/backend/Fila.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { LineaInsumo } from '@/inventory/bodega/LineaInsumo.ts'
import { leerCosto, leerNumero } from '@/ui/leerNumero.ts'

export type Compra = Pick<Fila<'bodega_compras'>, 'id' | 'folio' | 'fecha' | 'factura' | 'total'> & {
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
