import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'
import { leerDominiosVistos } from '@/core/marco/avisos/dominiosVistos.ts'
import { existenciasPorReponer } from '@/core/marco/avisos/existencias.ts'

const SEMANA_MS = 7 * 24 * 60 * 60 * 1000

export async function leerExistencias(sucursal: string) {
  const { data } = await clienteBackend
    .from('branch_stock')
    .select('current_stock, min_stock_alert, ingredient:ingredients(id, name, unit, min_stock_alert)')
    .eq('branch_id', sucursal)
    .throwOnError()
  return existenciasPorReponer(data)
}

/** Deliveries that nobody takes yet: how many, and since when the oldest one waits. */
export async function leerPedidosSinRepartidor(sucursal: string) {
  const { data, count } = await clienteBackend
    .from('orders')
    .select('created_at', { count: 'exact' })
    .eq('branch_id', sucursal)
    .eq('order_type', 'delivery')
    .in('status', ['pendiente', 'preparando', 'preparado'])
    .is('driver_id', null)
    .order('created_at')
    .limit(1)
    .throwOnError()
  return data[0] ? { cuantos: count ?? 1, desde: data[0].created_at } : null
}

/** Orders from outside that the kitchen's screens have not shown, though they are for those: nobody cooks them. */
export async function leerPedidosSinVer(p_branch: string) {
  const { data } = await clienteBackend.rpc('pedidos_sin_ver', { p_branch }).throwOnError()
  const desde = data[0]?.desde
  return desde ? { cuantos: data.length, desde } : null
}

interface ChecklistsVencidos {
  readonly cuantos: number
  /** Of the one that waits longest. */
  readonly nombre: string
  readonly responsable: string
}

/** What was to be done by now. */
export async function leerChecklistsVencidos(sucursal: string): Promise<ChecklistsVencidos | null> {
  const { data, count } = await clienteBackend
    .from('checklist_assignments')
    .select('assigned_to, template:checklist_templates!inner(name)', { count: 'exact' })
    .eq('branch_id', sucursal)
    // Today's become so by the backend, at their own hour; one that was begun never does.
    .or(`status.eq.overdue,and(status.in.(pending,in_progress,rejected),due_date.lt.${jornadaActual()})`)
    // The pattern of a repeating checklist stays pending for ever; its daily rows are what is to be done.
    .is('recurring_days', null)
    .order('due_date')
    .limit(1)
    .throwOnError()
  const [primero] = data
  if (!primero) return null
  // Without the name the notice still says what is overdue, so a failure here costs nothing more.
  const { data: perfiles } = await clienteBackend
    .from('profiles')
    .select('full_name')
    .eq('user_id', primero.assigned_to)
  return {
    cuantos: count ?? 1,
    nombre: primero.template.name || 'Sin nombre',
    responsable: perfiles?.[0]?.full_name || 'Sin asignar',
  }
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
