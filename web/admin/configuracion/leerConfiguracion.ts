import type { AjustesPedidos } from '@/admin/configuracion/AjustesPedidos.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** Null: the branch has no settings. */
export async function leerAjustesPedidos(sucursal: string): Promise<AjustesPedidos | null> {
  const { data } = await clienteBackend
    .from('business_settings')
    .select(
      'id, web_enabled, delivery_enabled, pickup_enabled, delivery_fee, delivery_min_order, envio_gratis, web_open_time, web_close_time, web_schedule_days',
    )
    .eq('branch_id', sucursal)
    .abortSignal(limiteDeEspera())
    .maybeSingle()
    .throwOnError()
  return (
    data && {
      ...data,
      web_open_time: data.web_open_time.slice(0, 5),
      web_close_time: data.web_close_time.slice(0, 5),
    }
  )
}

/** Why the branch itself is closed on a day; null: it is not. Days on which all branches are closed do not count. */
export async function leerCierreDelDia(sucursal: string, dia: string): Promise<string | null> {
  const { data } = await clienteBackend
    .from('closure_days')
    .select('reason')
    .eq('branch_id', sucursal)
    .eq('date', dia)
    .abortSignal(limiteDeEspera())
    .maybeSingle()
    .throwOnError()
  return data && (data.reason || 'Cerrado')
}
