import { useLectura } from '@/core/backend/useLectura.ts'

const LIMITE_MS = 8_000

/**
 * A yes or no from the backend on which the way through the routes depends; null until it is known. A failure is a
 * no. The answer goes with the component: a remembered one would send people back to where they have just been.
 */
export function usePregunta(
  clave: readonly unknown[],
  hacerla: boolean,
  preguntar: (limite: AbortSignal) => Promise<boolean>,
): boolean | null {
  const { datos } = useLectura({
    clave,
    leer: () => preguntar(AbortSignal.timeout(LIMITE_MS)).catch(() => false),
    activa: hacerla,
  })
  return datos ?? null
}
