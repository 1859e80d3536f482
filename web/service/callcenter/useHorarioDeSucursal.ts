import { skipToken, useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import { type EstadoHorario, estadoHorarioWeb } from '@/core/pedidos/estadoHorarioWeb.ts'

/** Agents keep the page open all day, and a branch may close meanwhile. */
const ENTRE_LECTURAS_MS = 60_000

/** Tells whether a branch takes orders by phone now. As long as nothing is known of it, the backend decides at the end. */
export function useHorarioDeSucursal(sucursal: string | null): () => EstadoHorario {
  const { data } = useQuery({
    queryKey: ['horario-de-sucursal', sucursal],
    queryFn: sucursal ? () => leerHorario(sucursal) : skipToken,
    refetchInterval: ENTRE_LECTURAS_MS,
  })
  return () => (data ? estadoHorarioWeb({ ...data, pausada: false }) : { open: true, label: '' })
}

async function leerHorario(sucursal: string) {
  const anteayer = new Date(Date.now() - 2 * 86_400_000).toISOString()
  const [{ data: ajustes }, { data: cierres }, { data: lugar }] = await Promise.all([
    clienteBackend
      .from('business_settings')
      .select('web_open_time, web_close_time, web_schedule_days')
      .eq('branch_id', sucursal)
      .maybeSingle()
      .throwOnError(),
    clienteBackend
      .from('closure_days')
      .select('date, branch_id, reason')
      .or(`branch_id.eq.${sucursal},branch_id.is.null`)
      .gte('date', anteayer.slice(0, 10))
      .throwOnError(),
    clienteBackend.from('branches').select('timezone').eq('id', sucursal).maybeSingle().throwOnError(),
  ])
  return {
    // Set to true, because a branch that does not sell on the site may still take orders by phone.
    ajustes: ajustes && { ...ajustes, web_enabled: true },
    cierres,
    zona: lugar?.timezone ?? zonaHorariaEmpresa(),
  }
}
