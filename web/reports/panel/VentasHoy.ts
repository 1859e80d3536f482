import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { leerVentasPeriodo } from '@/finance/ventas/VentasPeriodo.ts'
import { type DiaDeSucursal, useDelDia } from '@/reports/panel/useDelDia.ts'

const SEMANA_MS = 7 * 24 * 60 * 60 * 1000

/** How the branch has sold today, after discounts and without tips. */
export interface VentasHoy {
  readonly venta: number
  readonly cuentas: number
  readonly ticket: number
  readonly cuentasAbiertas: number
  readonly porCobrar: number
  /** What was sold on the same weekday last week up to this time of day. */
  readonly ventaSemanaPasada: number
}

export const useVentasHoy = (dia: DiaDeSucursal) => useDelDia('inicio-ventas', dia, leerVentasHoy)

async function leerVentasHoy(sucursal: string, hoy: string): Promise<VentasHoy> {
  const [ventas, ventaSemanaPasada] = await Promise.all([
    // After midnight an evening has two dates.
    leerVentasPeriodo([sucursal], hoy, fechaHoyEnZona()),
    leerVentaSemanaPasada(sucursal, hoy),
  ])
  const sumar = (clave: 'venta' | 'cuentas' | 'cuentas_abiertas' | 'por_cobrar') =>
    ventas.dias.reduce((suma, dia) => suma + dia[clave], 0)
  const [venta, cuentas] = [sumar('venta'), sumar('cuentas')]
  return {
    venta,
    cuentas,
    ticket: cuentas > 0 ? venta / cuentas : 0,
    cuentasAbiertas: sumar('cuentas_abiertas'),
    porCobrar: sumar('por_cobrar'),
    ventaSemanaPasada,
  }
}

/** Order by order, since the sales of a period are told by full hours only. */
async function leerVentaSemanaPasada(sucursal: string, hoy: string): Promise<number> {
  const desde = inicioDelDia(masDias(hoy, -7)).toISOString()
  const hasta = new Date(ahoraServidor() - SEMANA_MS).toISOString()
  const pedidos = await traerTodo(() =>
    clienteBackend
      .from('orders')
      .select('total, discount_amount')
      .eq('branch_id', sucursal)
      .eq('status', 'pagado')
      .gte('created_at', desde)
      .lte('created_at', hasta)
      .order('id'),
  )
  return pedidos.reduce((suma, { total, discount_amount }) => suma + total - discount_amount, 0)
}
