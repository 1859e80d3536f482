import { useEffect, useEffectEvent } from 'react'
import { ponerCapa } from '@/ui/capas.ts'

/**
 * Gives the phone's back button to what lies over the page: otherwise it would leave the page and take along what was
 * typed. `abierta` says whether it is there, or which of several steps is; dialogs and sheets do it by themselves.
 */
export function useCerrarConAtras(pedirCierre: () => unknown, abierta: unknown = true): void {
  const alVolver = useEffectEvent(pedirCierre)
  useEffect(() => (abierta ? ponerCapa(() => void alVolver()) : undefined), [abierta])
}
