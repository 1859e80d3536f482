import { useSyncExternalStore } from 'react'

const consulta = '(max-width: 767px)'

/** Whether the window is as narrow as a phone's. */
export function useMovil(): boolean {
  return useSyncExternalStore(
    (oyente) => {
      const medios = window.matchMedia(consulta)
      medios.addEventListener('change', oyente)
      return () => medios.removeEventListener('change', oyente)
    },
    () => window.matchMedia(consulta).matches,
    () => false,
  )
}
