import { useSyncExternalStore } from 'react'

/** Whether nobody sees the page: another tab is in front, or the phone is locked. */
export function usePaginaOculta(): boolean {
  return useSyncExternalStore(
    (oyente) => {
      document.addEventListener('visibilitychange', oyente)
      return () => document.removeEventListener('visibilitychange', oyente)
    },
    () => document.hidden,
    () => false,
  )
}
