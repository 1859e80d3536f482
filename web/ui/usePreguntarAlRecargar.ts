import { useEffect } from 'react'

/** How long the permission lasts: the page is loaded anew only once the new version has taken over. */
const PERMISO_MS = 15_000
let permitidaHasta = 0

/** To be called once the person has agreed to lose the changes, so that the browser does not ask the same again. */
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
