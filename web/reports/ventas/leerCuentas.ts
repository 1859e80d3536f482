import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerPorTramos } from '@/core/backend/traerTodo.ts'
import { zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import { limitesDelRango } from '@/core/fechas/limitesDelRango.ts'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'
import type { SucursalConNombre } from '@/finance/ventas/conLasCerradas.ts'
import { agruparCuentasReporte, type CuentaReporte } from '@/reports/ventas/CuentaReporte.ts'

/** So many days of a busy branch are about one page of a long list. */
const TRAMO_MS = 3 * 24 * 60 * 60_000

/** The accounts of these branches, each by its own days. What was ordered is read when somebody opens an account. */
export async function leerCuentas(
  sucursales: readonly Pick<SucursalConNombre, 'id' | 'timezone'>[],
  rango: RangoFechas,
): Promise<CuentaReporte[]> {
  const tramos = sucursales.flatMap(({ id, timezone }) => {
    const limites = limitesDelRango(rango, timezone ?? zonaHorariaEmpresa())
    return limites ? enTramos(limites).map((tramo) => ({ sucursal: id, ...tramo })) : []
  })
  const pedidos = await traerPorTramos(tramos, ({ sucursal, desde, hasta }) =>
    clienteBackend
      .from('orders')
      .select(
        `id, created_at, status, is_takeaway, table_id, paid_at, paid_online, payment_method, source,
         order_type, order_number, customer_name, is_call_center, total, discount_amount, tips,
         restaurant_tables(table_number), order_payments(metodo, monto)`,
      )
      .eq('branch_id', sucursal)
      .gte('created_at', desde)
      .lt('created_at', hasta)
      .order('created_at')
      .order('id'),
  )
  return agruparCuentasReporte(pedidos)
}

/** `hasta` of each part is where the next one begins. */
function enTramos({ desde, hasta }: { readonly desde: string; readonly hasta: string }) {
  const fin = Date.parse(hasta) + 1
  const tramos: { desde: string; hasta: string }[] = []
  for (let inicio = Date.parse(desde); inicio < fin; inicio += TRAMO_MS) {
    tramos.push({
      desde: new Date(inicio).toISOString(),
      hasta: new Date(Math.min(inicio + TRAMO_MS, fin)).toISOString(),
    })
  }
  return tramos
}
