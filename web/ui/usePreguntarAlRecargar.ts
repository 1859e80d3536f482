import { useEffect } from 'react'

/** While there is something to lose, the browser asks before it reloads or closes the page: on a phone a swipe does that. */
export function usePreguntarAlRecargar(hayQuePerder: boolean): void {
  useEffect(() => {
    // Not in the cash-register app, whose window would stay open and not say why.
    if (!hayQuePerder || 'tavrixCaja' in window) return
    const preguntar = (evento: BeforeUnloadEvent) => evento.preventDefault()
    window.addEventListener('beforeunload', preguntar)
    return () => window.removeEventListener('beforeunload', preguntar)
  }, [hayQuePerder])
}
