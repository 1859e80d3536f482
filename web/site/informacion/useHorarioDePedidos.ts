/*
 * Tells at which hours and on which days the site's first branch takes orders. The hook reads that
 * branch's settings through a query kept under the current company's id, and horarioDePedidos
 * shortens the times and fills the gaps. Until data arrives the hook gives null; a company without
 * branches, or a branch without a settings row, gets the usual hours instead.
 */
import { skipToken, useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { SEMANA } from '@/core/fechas/semana.ts'
import { sucursalesWeb } from '@/site/sucursales/sucursalesWeb.ts'

const FRESCO_MS = 5 * 60 * 1000

interface AjustesDeHorario {
  readonly web_open_time: string | null
  readonly web_close_time: string | null
  readonly web_schedule_days: readonly string[] | null
}

interface HorarioDePedidos {
  readonly abre: string
  readonly cierra: string
  readonly dias: readonly string[]
}

/** When the restaurant's first branch takes orders from the site; null until that is known. */
export function useHorarioDePedidos(): HorarioDePedidos | null {
  const empresa = idEmpresaActual()
  const { data, isError, refetch } = useQuery({
    queryKey: ['public-settings', empresa],
    queryFn: empresa ? leerAjustes : skipToken,
    staleTime: FRESCO_MS,
  })
  useReintento(isError && data === undefined, refetch)
  return data === undefined ? null : horarioDePedidos(data)
}

/** With the usual hours in place of those that nobody has set. */
export function horarioDePedidos(ajustes: AjustesDeHorario | null): HorarioDePedidos {
  // '09:00:00' becomes '09:00'. An empty time also falls back to the usual one because of ||,
  // whereas ?? lets an empty list of days stand as it is.
  return {
    abre: ajustes?.web_open_time?.slice(0, 5) || '10:00',
    cierra: ajustes?.web_close_time?.slice(0, 5) || '22:00',
    dias: ajustes?.web_schedule_days ?? SEMANA.slice(0, 6).map(({ clave }) => clave),
  }
}

async function leerAjustes(): Promise<AjustesDeHorario | null> {
  const [primera] = await sucursalesWeb()
  // It has to be null and not undefined, which React Query does not accept as a result and which
  // the hook reads as not yet known.
  if (!primera) return null
  const { data } = await clienteBackend
    .from('business_settings')
    .select('web_open_time, web_close_time, web_schedule_days')
    .eq('branch_id', primera)
    .maybeSingle()
    .throwOnError()
  return data
}
