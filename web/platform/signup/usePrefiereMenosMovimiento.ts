import { useSyncExternalStore } from 'react'

const CONSULTA = '(prefers-reduced-motion: reduce)'

export function usePrefiereMenosMovimiento(): boolean {
  return useSyncExternalStore(
    (oyente) => {
      const medios = window.matchMedia(CONSULTA)
      medios.addEventListener('change', oyente)
      return () => medios.removeEventListener('change', oyente)
    },
    () => window.matchMedia(CONSULTA).matches,
    () => false,
  )
}
