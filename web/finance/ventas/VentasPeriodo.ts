import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'

interface DeSucursal {
  readonly branch_id: string
}

/** `venta` and what stands beside it are of paid orders, after discounts and without tips. */
export interface VentaDelDia extends DeSucursal {
  /** `YYYY-MM-DD`, where the branch stands. */
  readonly dia: string
  readonly pedidos: number
  /** An account that goes on after midnight counts on the day on which it began. */
  readonly cuentas: number
  readonly venta: number
  readonly propinas: number
  /** Delivery fees, those of open orders included. */
  readonly envios: number
  readonly cuentas_abiertas: number
  readonly por_cobrar: number
  /** Whether an order of the day had a discount. */
  readonly promo: boolean
}

interface VentaPorHora extends DeSucursal {
  readonly hora: number
  readonly pedidos: number
  readonly venta: number
}

export interface VentaPorMetodo extends DeSucursal {
  readonly metodo: string
  readonly pagos: number
  readonly venta: number
  readonly propina: number
  readonly cobrado: number
}

export interface VentaPorCanal extends DeSucursal {
  readonly canal: 'mesa' | 'mostrador' | 'web' | 'telefono' | 'bot'
  readonly pedidos: number
  readonly venta: number
  readonly por_cobrar: number
}

/** What branches sold in a period, by branch: `sumarSucursales` adds them up. */
export interface VentasPeriodo {
  readonly dias: readonly VentaDelDia[]
  readonly horas: readonly VentaPorHora[]
  readonly metodos: readonly VentaPorMetodo[]
  readonly canales: readonly VentaPorCanal[]
}

/** Dates are `YYYY-MM-DD`, and both belong to the period. */
export async function leerVentasPeriodo(
  sucursales: readonly string[],
  desde: string,
  hasta: string,
): Promise<VentasPeriodo> {
  const { data } = await clienteBackend
    .rpc('ventas_periodo', { p_branches: [...sucursales], p_desde: desde, p_hasta: hasta })
    .throwOnError()
  return conForma<VentasPeriodo>(data)
}
