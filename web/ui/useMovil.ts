import { useSyncExternalStore } from 'react'

// In rem, as the styles' own limit is: with letters enlarged in the browser both must turn at the same width.
const consulta = '(width < 48rem)'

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
