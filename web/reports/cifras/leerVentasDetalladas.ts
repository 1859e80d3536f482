import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'

export interface ProductoVendido {
  /** As it stood on the order: with its protein, and as the dish was called then. */
  readonly nombre: string
  readonly cantidad: number
  /** Before discounts, which belong to whole orders. */
  readonly importe: number
  /** The dishes that were sold under this name; null for what no menu knows. */
  readonly ids: readonly string[] | null
}

/** What paid orders of a branch were made up of, added up by the backend. */
export interface VentasDetalladas {
  /** The most sold first. */
  readonly productos: readonly ProductoVendido[]
  readonly descuentos: number
  /** Who sold most first. Orders from outside have nobody. */
  readonly personal: readonly {
    readonly id: string | null
    readonly nombre: string | null
    readonly pedidos: number
    readonly venta: number
  }[]
}

/** Dates are `YYYY-MM-DD`, and both belong to the period. */
export async function leerVentasDetalladas(
  branchId: string,
  desde: string,
  hasta: string,
): Promise<VentasDetalladas> {
  const { data } = await clienteBackend
    .rpc('ventas_detalladas', { p_branch: branchId, p_desde: desde, p_hasta: hasta })
    .throwOnError()
  return conForma<VentasDetalladas>(data)
}
