import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'

interface Edicion {
  /** What would be lost if the page ended now. */
  readonly sinGuardar: object | null
  readonly suscribir: (oyente: () => void) => () => void
  readonly vaciar: () => Promise<unknown>
}

/**
 * Saves as soon as the page is out of sight, since phones end pages without a word, and keeps on the device under `clave`
 * what may not arrive any more. The result does the same once more, for an editor that closes.
 */
export function cuidarAlSalir(clave: string, edicion: Edicion): () => void {
  /** What this editor took over when it opened, or has left since: another tab may have left its own. */
  let propia = recordado(clave)
  function alIrse(): void {
    const { sinGuardar } = edicion
    if (!sinGuardar) return
    propia = JSON.stringify(sinGuardar)
    recordar(clave, propia)
    void edicion.vaciar().then(olvidar)
  }
  const alOcultarse = () => document.visibilityState === 'hidden' && alIrse()
  /** An old copy would come back one day over a newer design. */
  function olvidar(): void {
    if (propia === null || edicion.sinGuardar) return
    if (recordado(clave) === propia) recordar(clave, null)
    propia = null
  }

  olvidar()
  const dejar = edicion.suscribir(olvidar)
  document.addEventListener('visibilitychange', alOcultarse)
  window.addEventListener('pagehide', alIrse)
  return () => {
    dejar()
    alIrse()
    document.removeEventListener('visibilitychange', alOcultarse)
    window.removeEventListener('pagehide', alIrse)
  }
}
