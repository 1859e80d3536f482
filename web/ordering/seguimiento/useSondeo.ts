import { useQuery } from '@tanstack/react-query'
import { PACIENCIA_MS, vencimiento } from '@/core/conexion/limiteDeEspera.ts'

interface SondeoProps<Datos> {
  readonly clave: readonly unknown[]
  readonly leer: () => Promise<Datos>
  readonly cadaMs: number
  /** How long it waits for each answer, which a dead line may have swallowed. */
  readonly esperaMs?: number
  readonly activo?: boolean
  /** Whether nothing will change any more, so that it need not be asked for again. */
  readonly termina?: (datos: Datos) => boolean
}

interface Sondeo<Datos> {
  /** The last good answer: a bad moment of the line takes nothing away. */
  readonly datos: Datos | undefined
  /** Why the last request failed; null when it did not. */
  readonly fallo: unknown
}

/**
 * Follows something that changes by asking for it again and again, and at once when the page comes back to sight: the
 * clocks of a phone that sleeps stand still.
 */
export function useSondeo<Datos>({
  clave,
  leer,
  cadaMs,
  esperaMs = PACIENCIA_MS,
  activo = true,
  termina,
}: SondeoProps<Datos>) {
  const sigue = (sondeo: Sondeo<Datos> | undefined) => !(sondeo?.datos && termina?.(sondeo.datos))
  const { data, isFetching, refetch } = useQuery<Sondeo<Datos>>({
    queryKey: clave,
    queryFn: async ({ client }) => {
      try {
        const datos = await Promise.race([leer(), vencimiento(AbortSignal.timeout(esperaMs))])
        return { datos, fallo: null }
      } catch (fallo) {
        return { datos: client.getQueryData<Sondeo<Datos>>(clave)?.datos, fallo }
      }
    },
    enabled: activo,
    refetchInterval: ({ state }) => sigue(state.data) && cadaMs,
    refetchOnWindowFocus: ({ state }) => sigue(state.data),
    refetchOnReconnect: ({ state }) => sigue(state.data),
  })
  return { datos: data?.datos, fallo: data?.fallo ?? null, preguntando: isFetching, preguntar: refetch }
}
