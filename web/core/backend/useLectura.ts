import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { avisar } from '@/ui/avisos.tsx'

interface Lectura<Datos> {
  readonly clave: readonly unknown[]
  readonly leer: () => Promise<Datos>
  /**
   * What to say when the reading fails, also as told by the reason; left out where the screen shows by itself that
   * something is missing.
   */
  readonly alFallar?: string | ((causa: unknown) => string)
  readonly activa?: boolean
  /** Whether what was read is shown again at once on the next visit, until it has been read anew. */
  readonly recordada?: boolean
  /** Whether what was read under another key stays until this is there: a list that is searched would come and go with each letter. */
  readonly seguida?: boolean
  /** How often it is read again while the screen is open; otherwise once. */
  readonly cadaMs?: number | ((datos: Datos | undefined) => number | false)
  /** Whether it is tried again by itself after a failure; else the screen offers a button, and `cargar` tries again. */
  readonly insiste?: boolean
}

const RECORDADA_MS = 5 * 60_000

/**
 * What a screen shows of the backend. A failed reading is told once and tried again; until it succeeds, what was read
 * before stays: nothing is ever shown as empty because it could not be read.
 */
export function useLectura<Datos>({
  clave,
  leer,
  alFallar,
  activa = true,
  recordada = false,
  seguida = false,
  cadaMs = () => false,
  insiste = true,
}: Lectura<Datos>) {
  const { data, isPlaceholderData, failureCount, failureReason, refetch } = useQuery({
    queryKey: clave,
    queryFn: leer,
    enabled: activa,
    refetchInterval: typeof cadaMs === 'function' ? ({ state }) => cadaMs(state.data) : cadaMs,
    retry: insiste,
    placeholderData: seguida ? keepPreviousData : undefined,
    staleTime: recordada ? 0 : Number.POSITIVE_INFINITY,
    // Otherwise forgotten when the screen closes and never read again while it is open: nobody counts against the figures of an
    // earlier visit, and no later reading undoes what is being typed.
    gcTime: recordada ? RECORDADA_MS : 0,
  })
  const falla = failureCount > 0
  const aviso = falla && (typeof alFallar === 'function' ? alFallar(failureReason) : alFallar)
  useEffect(() => {
    if (aviso) avisar.error(aviso)
  }, [aviso])
  return { datos: data, atrasados: isPlaceholderData, falla, causa: failureReason, cargar: refetch }
}
