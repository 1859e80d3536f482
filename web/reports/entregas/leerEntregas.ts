import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { leerNombres } from '@/reports/cifras/leerNombres.ts'
import { type EstadisticasEntregas, estadisticasEntregas } from '@/reports/entregas/estadisticasEntregas.ts'

/** What was given to the drivers of a branch between these moments. */
export async function cargarEstadisticasEntregas(
  branchId: string,
  desde: string,
  hasta: string,
): Promise<EstadisticasEntregas> {
  const asignaciones = await traerTodo(() =>
    clienteBackend
      .from('delivery_assignments')
      .select(
        `id, driver_id, status, assigned_at, started_at, delivered_at,
         order:orders!inner(customer_name, customer_address)`,
      )
      .eq('branch_id', branchId)
      .gte('assigned_at', desde)
      .lte('assigned_at', hasta)
      .order('assigned_at', { ascending: false })
      .order('id'),
  )
  const nombres = await leerNombres(asignaciones.map(({ driver_id }) => driver_id))
  return estadisticasEntregas(asignaciones, nombres, inicioDelDia(fechaHoyEnZona()).getTime())
}
