import { useQuery } from '@tanstack/react-query'
import { subDays } from 'date-fns'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { type Ocupacion, ocupacionDeMesas } from '@/service/ocupacion/ocupacionDeMesas.ts'

const DIAS = 30
const FRESCA_MS = 5 * 60_000

/** The use of the branch's tables in the last 30 days; nothing until it is known. */
export function useOcupacionMesas(activa: boolean): Ocupacion | undefined {
  const { currentBranchId } = useBranch()
  const { data } = useQuery({
    queryKey: ['table-occupancy-stats', currentBranchId],
    queryFn: () => leerOcupacion(currentBranchId ?? ''),
    enabled: activa && currentBranchId !== null,
    staleTime: FRESCA_MS,
  })
  return data
}

/**
 * Reads how much the tables were used. It throws when that fails: without orders, every table would pass for one that
 * nobody likes.
 */
async function leerOcupacion(branchId: string): Promise<Ocupacion> {
  const [pedidos, mesas, zonas] = await Promise.all([
    clienteBackend
      .from('orders')
      .select('table_id')
      .eq('branch_id', branchId)
      .eq('status', 'pagado')
      .not('table_id', 'is', null)
      .gte('created_at', subDays(new Date(), DIAS).toISOString())
      .throwOnError(),
    clienteBackend
      .from('restaurant_tables')
      .select('id, floor_plan_area_id')
      .eq('branch_id', branchId)
      .throwOnError(),
    clienteBackend.from('floor_plan_areas').select('id, name').eq('branch_id', branchId),
  ])
  return ocupacionDeMesas(pedidos.data, mesas.data, zonas.data ?? [])
}
