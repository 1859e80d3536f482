import { useEffect } from 'react'

/** A new version waits this long for the old one to let go. */
const PERMISO_MS = 15_000
let permitidaHasta = 0

/** Whoever has just agreed to lose it is not asked a second time by the browser. */
export function permitirRecarga(): void {
  permitidaHasta = performance.now() + PERMISO_MS
}

/** While there is something to lose, the browser asks before it reloads or closes the page: on a phone a swipe does that. */
export function usePreguntarAlRecargar(hayQuePerder: boolean): void {
  useEffect(() => {
    // Not in the cash-register app, whose window would stay open and not say why.
    if (!hayQuePerder || 'tavrixCaja' in window) return
    const preguntar = (evento: BeforeUnloadEvent) => {
      if (performance.now() > permitidaHasta) evento.preventDefault()
    }
    window.addEventListener('beforeunload', preguntar)
    return () => window.removeEventListener('beforeunload', preguntar)
  }, [hayQuePerder])
}
