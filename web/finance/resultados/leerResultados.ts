import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { leerResultadosPeriodo, type ResultadosPeriodo } from '@/finance/resultados/ResultadosPeriodo.ts'
import { sumarResultados } from '@/finance/resultados/sumarResultados.ts'
import type { SucursalConNombre } from '@/finance/ventas/conLasCerradas.ts'

export interface ResultadosDeSucursales {
  readonly total: ResultadosPeriodo
  readonly porSucursal: readonly {
    readonly sucursal: SucursalConNombre
    readonly resultados: ResultadosPeriodo
  }[]
  /** The first day on which one of them sold something, or else the day on which the first was set up. */
  readonly inicio: string | null
}

/** Without a beginning all start with the first expense of any: what one sold before its own would be missing in the sum. */
export async function leerResultados(
  sucursales: readonly SucursalConNombre[],
  desde: string | null,
  hasta: string,
): Promise<ResultadosDeSucursales> {
  const ids = sucursales.map(({ id }) => id)
  const leer = (primero: string | null) =>
    Promise.all(
      sucursales.map(async (sucursal) => ({
        sucursal,
        resultados: await leerResultadosPeriodo(sucursal.id, primero, hasta),
      })),
    )
  const [suyos, inicio] = await Promise.all([
    leer(desde),
    // Only averages need it, and they can do without.
    leerInicioDeOperacion(ids).catch(() => null),
  ])
  const [primero = '', otro] = [...new Set(suyos.map(({ resultados }) => resultados.desde))].toSorted()
  const porSucursal = otro ? await leer(primero) : suyos
  const total = totalDeSucursales(porSucursal.map(({ resultados }) => resultados))
  if (!total) throw new Error('No hay sucursales')
  return { total, porSucursal, inicio }
}

/** All branches as one, over the days of the one that starts first: its sales must not be divided by the days of the last. */
export function totalDeSucursales(todos: readonly ResultadosPeriodo[]): ResultadosPeriodo | null {
  const suma = sumarResultados(todos)
  const [primero] = todos.toSorted((uno, otro) => uno.desde.localeCompare(otro.desde))
  return suma && primero ? { ...suma, desde: primero.desde, dias: primero.dias } : null
}

async function leerInicioDeOperacion(ids: readonly string[]): Promise<string | null> {
  // Branch by branch: each has its orders by date, all together would have to be sorted.
  const pedidos = await Promise.all(
    ids.map((id) =>
      clienteBackend
        .from('orders')
        .select('created_at')
        .eq('branch_id', id)
        .neq('status', 'cancelado')
        .order('created_at')
        .limit(1)
        .throwOnError(),
    ),
  )
  const primeros = pedidos.flatMap(({ data }) => data ?? [])
  const momentos =
    primeros.length > 0
      ? primeros
      : (
          await clienteBackend
            .from('branches')
            .select('created_at')
            .in('id', [...ids])
            .throwOnError()
        ).data
  const primero = momentos?.map(({ created_at }) => created_at).toSorted()[0]
  return primero ? fechaEnZona(primero) : null
}
