import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo, traerTodoPorIds } from '@/core/backend/traerTodo.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { leerNombres } from '@/core/sucursal/leerNombres.ts'
import {
  type Destinatario,
  type EstadisticasEntregas,
  estadisticasEntregas,
  RECIENTES,
} from '@/reports/entregas/estadisticasEntregas.ts'

/** What was given to the drivers of a branch between these moments. */
export async function cargarEstadisticasEntregas(
  branchId: string,
  desde: string,
  hasta: string,
): Promise<EstadisticasEntregas> {
  const asignaciones = await traerTodo(() =>
    clienteBackend
      .from('delivery_assignments')
      .select('id, driver_id, status, assigned_at, started_at, delivered_at')
      .eq('branch_id', branchId)
      .gte('assigned_at', desde)
      .lte('assigned_at', hasta)
      .order('assigned_at', { ascending: false })
      .order('id'),
  )
  const [nombres, destinatarios] = await Promise.all([
    leerNombres(asignaciones.map(({ driver_id }) => driver_id)),
    leerDestinatarios(asignaciones.slice(0, RECIENTES).map(({ id }) => id)),
  ])
  return estadisticasEntregas(asignaciones, nombres, destinatarios, inicioDelDia(fechaHoyEnZona()).getTime())
}

/** Read apart: the orders of a year's deliveries take twenty times as long as the deliveries. */
async function leerDestinatarios(ids: readonly string[]): Promise<ReadonlyMap<string, Destinatario>> {
  const entregas = await traerTodoPorIds(ids, (tramo) =>
    clienteBackend
      .from('delivery_assignments')
      .select('id, order:orders!inner(customer_name, customer_address)')
      .in('id', tramo)
      .order('id'),
  )
  return new Map(entregas.map(({ id, order }) => [id, order]))
}
