import type { EdicionSitio, SinGuardar } from '@/builder/editor/EdicionSitio.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

const clave = (empresa: string) => `tavrix-${empresa}-sitio-sin-guardar`

/** What an earlier page left unsaved on this device. */
export function leerCopiaSinGuardar(empresa: string): SinGuardar | null {
  return recordadoJson(clave(empresa)) as SinGuardar | null
}

/**
 * Saves as soon as the page is out of sight, since phones end pages without a word, and keeps on the device what may not
 * arrive any more. The result does the same once more, for an editor that closes.
 */
export function cuidarAlSalir(empresa: string, edicion: EdicionSitio): () => void {
  function alIrse(): void {
    const { sinGuardar } = edicion
    if (!sinGuardar) return
    recordar(clave(empresa), JSON.stringify(sinGuardar))
    void edicion.vaciar().then(olvidar)
  }
  const alOcultarse = () => document.visibilityState === 'hidden' && alIrse()
  /** An old copy would come back one day over a newer design. */
  const olvidar = () => edicion.sinGuardar ?? recordar(clave(empresa), null)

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
