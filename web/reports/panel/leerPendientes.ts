import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { leerEstorbosDelSitio } from '@/core/empresa/estorbosDelSitio.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { ESTADOS_ABIERTOS } from '@/pos/cuentas/estadosAbiertos.ts'
import { contar, SIN_FILAS } from '@/reports/panel/contar.ts'
import { leerCorte } from '@/reports/panel/leerCorte.ts'
import type { LoPendiente } from '@/reports/panel/pendientesInicio.ts'

/** All or nothing: a list without what could not be read would say that all is well. */
export async function leerPendientes(sucursal: string, hoy: string): Promise<LoPendiente> {
  const desdeHoy = inicioDelDia(hoy).toISOString()
  const [
    gastos,
    corte,
    cajasDeAyer,
    checklists,
    pedidosDeAyer,
    cargos,
    problemas,
    diferencias,
    servicios,
    sinCajero,
    estorbos,
  ] = await Promise.all([
    clienteBackend
      .from('expenses')
      .select('fecha:expense_date, source')
      .eq('branch_id', sucursal)
      .eq('needs_review', true)
      .order('expense_date', { ascending: false })
      .throwOnError(),
    leerCorte(sucursal),
    contar(
      clienteBackend
        .from('cash_register_sessions')
        .select('id', SIN_FILAS)
        .eq('branch_id', sucursal)
        .eq('status', 'open')
        .lt('opened_at', desdeHoy),
    ),
    clienteBackend
      .from('checklist_assignments')
      .select('status')
      .eq('branch_id', sucursal)
      .in('status', ['overdue', 'pending_approval'])
      .throwOnError(),
    clienteBackend
      .from('orders')
      .select('created_at', { count: 'exact' })
      .eq('branch_id', sucursal)
      // Named one by one: otherwise every order of all the years is looked at.
      .in('status', ESTADOS_ABIERTOS)
      .lt('created_at', desdeHoy)
      .order('created_at', { ascending: false })
      .limit(1)
      .throwOnError(),
    clienteBackend
      .from('mp_cargos')
      .select('fecha', { count: 'exact' })
      .eq('estado', 'approved')
      .eq('ignorado', false)
      .is('expense_id', null)
      .order('fecha', { ascending: false })
      .limit(1)
      .throwOnError(),
    contar(
      clienteBackend
        .from('checklist_task_completions')
        .select('id', SIN_FILAS)
        .eq('branch_id', sucursal)
        .eq('is_compliant', false)
        // Who closes the kitchen at night reports to whoever comes in the morning.
        .gte('completed_at', inicioDelDia(masDias(hoy, -1)).toISOString()),
    ),
    contar(
      clienteBackend
        .from('conflictos_sync')
        .select('id', SIN_FILAS)
        .eq('branch_id', sucursal)
        .is('resuelto_at', null),
    ),
    contar(
      clienteBackend
        .from('company_integrations')
        .select('provider', SIN_FILAS)
        .eq('enabled', true)
        .eq('problema', 'llave_rechazada'),
    ),
    clienteBackend.rpc('cajas_sin_cajero', { p_branch: sucursal }).throwOnError(),
    leerEstorbosDelSitio(sucursal),
  ])
  const checklistsVencidos = checklists.data.filter(({ status }) => status === 'overdue').length
  return {
    diferencias,
    servicios,
    estorbos,
    corte,
    cajasDeAyer:
      cajasDeAyer - sinCajero.data.filter(({ opened_at }) => new Date(opened_at) < inicioDelDia(hoy)).length,
    cajasSinCajero: sinCajero.data.length,
    mesSinCajero: sinCajero.data[0] ? fechaEnZona(sinCajero.data[0].opened_at).slice(0, 7) : null,
    pedidosDeAyer: pedidosDeAyer.count ?? 0,
    mesDePedidos: pedidosDeAyer.data[0] ? fechaEnZona(pedidosDeAyer.data[0].created_at).slice(0, 7) : null,
    gastos: gastos.data.length,
    // Charges of the card make some, too.
    todosPorWhatsApp: gastos.data.every(({ source }) => source !== 'mercado_pago'),
    mesDeGastos: gastos.data[0]?.fecha.slice(0, 7) ?? null,
    cargos: cargos.count ?? 0,
    mesDeCargos: cargos.data[0] ? fechaEnZona(cargos.data[0].fecha).slice(0, 7) : null,
    problemas,
    checklistsVencidos,
    checklistsPorAprobar: checklists.data.length - checklistsVencidos,
  }
}
