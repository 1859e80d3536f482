import { type QueryClient, useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Servicio } from '@/core/fechas/jornada.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

const CADA_MS = 5 * 60_000

const claveDe = (sucursal: string | undefined): string => `tavrix-servicio-${sucursal}`

/**
 * What tells which day a branch serves; null where nobody has set it up. The device keeps it, whoever asks: a till that is started
 * without network serves the same one.
 */
export async function leerServicio(p_branch: string): Promise<Servicio | null> {
  const { data } = await clienteBackend.rpc('servicio_de_sucursal', { p_branch }).throwOnError()
  recordar(claveDe(p_branch), JSON.stringify(data))
  return data as Servicio | null
}

/** The same, as it was read a moment ago: whoever follows the sales of thirty branches asks for it thirty times. */
export const servicioReciente = (consultas: QueryClient, sucursal: string): Promise<Servicio | null> =>
  consultas.fetchQuery({
    queryKey: ['servicio', sucursal],
    queryFn: () => leerServicio(sucursal),
    staleTime: CADA_MS,
  })

/** The same, followed, and from the device until it has been read. */
export function useServicio(sucursal: string | undefined): Servicio | null {
  const { data } = useQuery({
    queryKey: ['servicio', sucursal],
    queryFn: () => leerServicio(sucursal ?? ''),
    enabled: sucursal !== undefined,
    initialData: () => recordadoJson(claveDe(sucursal)) as Servicio | null,
    initialDataUpdatedAt: 0,
    // Drawers are opened and closed meanwhile.
    refetchInterval: CADA_MS,
    staleTime: CADA_MS,
  })
  return data
}
