import { useEffect, useEffectEvent } from 'react'
import { ponerCapa } from '@/ui/capas.ts'

/**
 * Gives the phone's back button to what lies over the page: otherwise it would leave the page and take along what was
 * typed. To be called in a component that comes and goes with that layer; dialogs and sheets do it by themselves.
 */
export function useCerrarConAtras(pedirCierre: () => unknown): void {
  const alVolver = useEffectEvent(pedirCierre)
  useEffect(() => ponerCapa(() => void alVolver()), [])
}
