import { useSyncExternalStore } from 'react'

// In rem, as the styles' own limits are: with letters enlarged in the browser both must turn at the same width.
const MOVIL = '(width < 48rem)'

/** Whether the window is as narrow as a phone's. */
export function useMovil(): boolean {
  return useMedios(MOVIL)
}

/** Whether the window is as a media query says. */
export function useMedios(consulta: string): boolean {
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
