import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { ESTADOS_ABIERTOS } from '@/pos/cuentas/estadosAbiertos.ts'
import { difiere, leerCorte } from '@/reports/panel/leerCorte.ts'
import type { EnOtras, Sucursal } from '@/reports/panel/pendientesDeOtras.ts'

/** What waits in the branches that the panel does not show, one row for each thing, and what delivery costs in all of them. */
export async function leerEnOtras(
  sucursal: string,
  sucursales: readonly Sucursal[],
  hoy: string,
): Promise<EnOtras | null> {
  const otras = sucursales.flatMap(({ id }) => (id === sucursal ? [] : id))
  // Where nobody works any more, nobody will do them.
  const conGente = sucursales.flatMap(({ id, is_active }) => (is_active && id !== sucursal ? id : []))
  if (otras.length === 0) return null
  const desdeHoy = inicioDelDia(hoy).toISOString()
  const [cortes, cajas, pedidos, diferencias, problemas, checklists, gastos, envios] = await Promise.all([
    // A branch that has closed has no other closing to take its last one's place.
    Promise.all(conGente.map(async (otra) => (difiere(await leerCorte(otra)) ? [otra] : []))),
    clienteBackend
      .from('cash_register_sessions')
      .select('branch_id')
      .in('branch_id', otras)
      .eq('status', 'open')
      .lt('opened_at', desdeHoy)
      .throwOnError(),
    clienteBackend
      .from('orders')
      .select('branch_id')
      .in('branch_id', otras)
      .in('status', ESTADOS_ABIERTOS)
      .lt('created_at', desdeHoy)
      .throwOnError(),
    clienteBackend
      .from('conflictos_sync')
      .select('branch_id')
      .in('branch_id', otras)
      .is('resuelto_at', null)
      .throwOnError(),
    clienteBackend
      .from('checklist_task_completions')
      .select('branch_id')
      .in('branch_id', conGente)
      .eq('is_compliant', false)
      .gte('completed_at', inicioDelDia(masDias(hoy, -1)).toISOString())
      .throwOnError(),
    clienteBackend
      .from('checklist_assignments')
      .select('branch_id')
      .in('branch_id', conGente)
      .in('status', ['overdue', 'pending_approval'])
      .throwOnError(),
    clienteBackend
      .from('expenses')
      .select('branch_id')
      .in('branch_id', otras)
      .eq('needs_review', true)
      .throwOnError(),
    clienteBackend
      .from('business_settings')
      .select('branch_id, web_enabled, delivery_enabled, delivery_fee, envio_gratis')
      .in('branch_id', [sucursal, ...otras])
      .throwOnError(),
  ])
  const deQuien = (filas: readonly { readonly branch_id: string | null }[]) =>
    filas.flatMap(({ branch_id }) => branch_id ?? [])
  return {
    urgentes: [
      ...cortes.flat(),
      ...[cajas, pedidos, diferencias, problemas].flatMap(({ data }) => deQuien(data)),
    ],
    demas: [checklists, gastos].flatMap(({ data }) => deQuien(data)),
    envios: envios.data,
  }
}
