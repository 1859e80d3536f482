import { useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import { estadoHorarioWeb } from '@/core/pedidos/estadoHorarioWeb.ts'
import { turnoDeReparto } from '@/ordering/entrega/sucursalQueCubre.ts'
import type { SucursalDeReparto } from '@/service/callcenter/destinoDeLlamada.ts'

/** Agents keep the page open all day, and a branch may close meanwhile. */
const ENTRE_LECTURAS_MS = 60_000

/** The restaurant's branches with their zones; agents take orders for all of them. */
export function useSucursalesDeReparto() {
  return useQuery({
    queryKey: ['sucursales-de-reparto'],
    queryFn: leerSucursales,
    refetchInterval: ENTRE_LECTURAS_MS,
  })
}

async function leerSucursales(): Promise<readonly SucursalDeReparto[]> {
  const anteayer = new Date(Date.now() - 2 * 86_400_000).toISOString().slice(0, 10)
  const [{ data: sucursales }, { data: ajustes }, { data: cierres }] = await Promise.all([
    clienteBackend
      .from('branches')
      .select('id, name, delivery_zone, lat, lng, timezone')
      .eq('is_active', true)
      .order('display_order')
      .order('name')
      .throwOnError(),
    clienteBackend
      .from('business_settings')
      .select('branch_id, delivery_enabled, delivery_fee, web_open_time, web_close_time, web_schedule_days')
      .throwOnError(),
    clienteBackend
      .from('closure_days')
      .select('date, branch_id, reason')
      .gte('date', anteayer)
      .throwOnError(),
  ])
  return sucursales.map(({ timezone, ...sucursal }) => {
    const suyos = ajustes.find(({ branch_id }) => branch_id === sucursal.id)
    const horario = () =>
      estadoHorarioWeb({
        // Set to true, because a branch that does not sell on the site may still take orders by phone.
        ajustes: suyos ? { ...suyos, web_enabled: true } : null,
        cierres: cierres.filter(({ branch_id }) => branch_id === null || branch_id === sucursal.id),
        zona: timezone ?? zonaHorariaEmpresa(),
        pausada: false,
      })
    return {
      ...sucursal,
      envio: Number(suyos?.delivery_fee ?? 0),
      horario,
      turno: turnoDeReparto(suyos?.delivery_enabled !== false, horario().open),
    }
  })
}
