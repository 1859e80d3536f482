import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'
import { leerDominiosVistos } from '@/core/marco/avisos/dominiosVistos.ts'
import { existenciasPorReponer } from '@/core/marco/avisos/existencias.ts'

const MAXIMO_POR_LISTA = 10
const SEMANA_MS = 7 * 24 * 60 * 60 * 1000

export async function leerExistencias(sucursal: string) {
  const { data } = await clienteBackend
    .from('branch_stock')
    .select('current_stock, min_stock_alert, ingredient:ingredients(id, name, unit, min_stock_alert)')
    .eq('branch_id', sucursal)
    .throwOnError()
  return existenciasPorReponer(data)
}

/** Deliveries that nobody takes yet, the oldest first. */
export async function leerPedidosSinRepartidor(sucursal: string) {
  const { data } = await clienteBackend
    .from('orders')
    .select('id, created_at')
    .eq('branch_id', sucursal)
    .eq('order_type', 'delivery')
    .in('status', ['pendiente', 'preparando', 'preparado'])
    .is('driver_id', null)
    .order('created_at')
    .limit(MAXIMO_POR_LISTA)
    .throwOnError()
  return data
}

export interface ChecklistVencido {
  readonly id: string
  readonly nombre: string
  readonly responsable: string
}

export async function leerChecklistsVencidos(sucursal: string): Promise<ChecklistVencido[]> {
  const { data } = await clienteBackend
    .from('checklist_assignments')
    .select('id, assigned_to, template:checklist_templates!inner(name)')
    .eq('branch_id', sucursal)
    .in('status', ['pending', 'in_progress', 'overdue'])
    // The pattern of a repeating checklist stays pending for ever; its daily rows are what is to be done.
    .is('recurring_days', null)
    .lte('due_date', jornadaActual())
    .order('due_date')
    .limit(MAXIMO_POR_LISTA)
    .throwOnError()
  const nombres = await leerNombres(data.map(({ assigned_to }) => assigned_to))
  return data.map(({ id, assigned_to, template }) => ({
    id,
    nombre: template.name || 'Sin nombre',
    responsable: nombres.get(assigned_to) || 'Sin asignar',
  }))
}

async function leerNombres(usuarios: readonly string[]): Promise<Map<string, string | null>> {
  if (usuarios.length === 0) return new Map()
  // Without the names the notice still says what is overdue, so a failure here costs nothing more.
  const { data } = await clienteBackend
    .from('profiles')
    .select('user_id, full_name')
    .in('user_id', [...new Set(usuarios)])
  return new Map(data?.map(({ user_id, full_name }) => [user_id, full_name]))
}

/** The company's domains that went live this week and whose news nobody has opened on this device. */
export async function leerDominiosNuevos(empresa: string): Promise<string[]> {
  const { data } = await clienteBackend
    .from('company_domains')
    .select('host')
    .eq('company_id', empresa)
    // One that is proved may still lead elsewhere.
    .eq('estado', 'activo')
    .gte('verified_at', new Date(Date.now() - SEMANA_MS).toISOString())
    .throwOnError()
  const vistos = new Set(leerDominiosVistos())
  return data.map(({ host }) => host).filter((host) => !vistos.has(host))
}
