import { type QueryClient, useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Servicio } from '@/core/fechas/jornada.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

const CADA_MS = 5 * 60_000

/** What tells which day a branch serves; null where nobody has set it up. */
export async function leerServicio(p_branch: string): Promise<Servicio | null> {
  const { data } = await clienteBackend.rpc('servicio_de_sucursal', { p_branch }).throwOnError()
  return data as Servicio | null
}

/** The same, as it was read a moment ago: whoever follows the sales of thirty branches asks for it thirty times. */
export const servicioReciente = (consultas: QueryClient, sucursal: string): Promise<Servicio | null> =>
  consultas.fetchQuery({
    queryKey: ['servicio', sucursal],
    queryFn: () => leerServicio(sucursal),
    staleTime: CADA_MS,
  })

/** The same, kept on the device: a till that is started without network serves the same one. */
export function useServicio(sucursal: string | undefined): Servicio | null {
  const clave = `tavrix-servicio-${sucursal}`
  const { data } = useQuery({
    queryKey: ['servicio', sucursal],
    queryFn: async () => {
      const leido = await leerServicio(sucursal ?? '')
      recordar(clave, JSON.stringify(leido))
      return leido
    },
    enabled: sucursal !== undefined,
    initialData: () => recordadoJson(clave) as Servicio | null,
    initialDataUpdatedAt: 0,
    // Drawers are opened and closed meanwhile.
    refetchInterval: CADA_MS,
    staleTime: CADA_MS,
  })
  return data
}
