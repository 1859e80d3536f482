import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'

/** Who bought in a period, what discounts were given for, and who could not be served. */
export interface Clientela {
  readonly clientes: number
  /** Those who had never bought before the period, in any branch. */
  readonly nuevos: number
  /** Who bought in as many days before it. */
  readonly clientes_antes: number
  /** Orders whose customer is known. */
  readonly identificados: number
  readonly pedidos_caja: number
  readonly identificados_caja: number
  /** By the exact reason, the most sold first, with each order's discount. */
  readonly descuentos: readonly {
    readonly motivo: string
    readonly venta: number
    readonly montos: readonly number[]
  }[]
  /** Promotions of the menu, the most sold first. */
  readonly promociones: readonly {
    readonly nombre: string
    readonly pedidos: number
    readonly descuento: number
    readonly venta: number
  }[]
  readonly sin_cobertura: number
  readonly calificaciones: number
  readonly calificacion: number | null
}

/** Dates are `YYYY-MM-DD`, and both belong to the period. */
export async function leerClientela(
  sucursales: readonly string[],
  desde: string,
  hasta: string,
): Promise<Clientela> {
  const { data } = await clienteBackend
    .rpc('clientela_periodo', { p_branches: [...sucursales], p_desde: desde, p_hasta: hasta })
    .throwOnError()
  return conForma<Clientela>(data)
}
