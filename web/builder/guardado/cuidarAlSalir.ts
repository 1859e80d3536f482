import { recordarEnDisco } from '@/builder/guardado/copiaEnDisco.ts'
import { clavesRecordadas, recordado, recordadoJson } from '@/core/local/memoriaDeEquipo.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

interface Edicion {
  /** What would be lost if the page ended now. */
  readonly sinGuardar: object | null
  readonly suscribir: (oyente: () => void) => () => void
  readonly vaciar: () => Promise<unknown>
}

/** A save takes less, unless the line is bad. Browsers die without a word, and take with them what no disk holds. */
const SIN_GUARDAR_MS = 2_000

/** What an editor that has ended could not save, and where it lies on this device. */
export interface Copia<SinGuardar = unknown> {
  readonly lugar: string
  readonly texto: string | null
  readonly sinGuardar: SinGuardar
}

/** What earlier editors have left under `clave`, the newest first. One that is taken over is handed to `cuidarAlSalir`. */
export function copiasDe<SinGuardar>(clave: string): readonly Copia<SinGuardar>[] {
  return clavesRecordadas(clave)
    .sort()
    .reverse()
    .map((lugar) => ({ lugar, texto: recordado(lugar), sinGuardar: recordadoJson(lugar) as SinGuardar }))
    .filter(({ sinGuardar }) => sinGuardar)
}

/** Unless somebody else has left something there since. */
export function olvidarCopia({ lugar, texto }: Pick<Copia, 'lugar' | 'texto'>): void {
  if (texto === null || recordado(lugar) !== texto) return
  recordarEnDisco(lugar, null)
}

/**
 * Saves as soon as the page is out of sight, since phones end pages without a word, and keeps on the device under `clave`
 * what may not arrive any more, or has waited for its save too long. The result does the same once more, for an editor that
 * closes.
 *
 * Each editor has a place of its own, or of two tabs on a dead line only the last one's work would be left. `tomada` is the
 * copy with which this one began.
 */
export function cuidarAlSalir(clave: string, edicion: Edicion, tomada: Copia | null = null): () => void {
  const lugarNuevo = () => `${clave}#${Date.now()}-${nuevoUuid()}`
  let propia: Pick<Copia, 'lugar' | 'texto'> = tomada ?? { lugar: lugarNuevo(), texto: null }
  let reloj: ReturnType<typeof setTimeout> | undefined
  function copiar(): void {
    clearTimeout(reloj)
    reloj = undefined
    const { sinGuardar } = edicion
    if (!sinGuardar) return
    // The tab that has left the copy may be alive, and have left another one.
    const lugar = recordado(propia.lugar) === propia.texto ? propia.lugar : lugarNuevo()
    propia = { lugar, texto: JSON.stringify(sinGuardar) }
    recordarEnDisco(lugar, propia.texto)
  }
  function alIrse(): void {
    copiar()
    if (edicion.sinGuardar) void edicion.vaciar().then(olvidar)
  }
  const alOcultarse = () => document.visibilityState === 'hidden' && alIrse()
  /** An old copy would come back one day over a newer design. */
  function olvidar(): void {
    if (propia.texto === null || edicion.sinGuardar) return
    olvidarCopia(propia)
    propia = { lugar: propia.lugar, texto: null }
  }
  function alCambiar(): void {
    olvidar()
    if (edicion.sinGuardar) reloj ??= setTimeout(copiar, SIN_GUARDAR_MS)
  }
  alCambiar()
  const dejar = edicion.suscribir(alCambiar)
  document.addEventListener('visibilitychange', alOcultarse)
  window.addEventListener('pagehide', alIrse)
  return () => {
    dejar()
    alIrse()
    document.removeEventListener('visibilitychange', alOcultarse)
    window.removeEventListener('pagehide', alIrse)
  }
}
