import type { Sitio } from '@/builder/documento/Sitio.ts'

const PASOS = 80
/** Edits of the same thing that follow each other faster than this are one step back. */
const MISMO_PASO_MS = 1_200

export interface HistorialSitio {
  /** Oldest first. */
  readonly pasado: readonly Sitio[]
  readonly presente: Sitio
  /** The next one to redo first. */
  readonly futuro: readonly Sitio[]
  /** What the last edit touched. */
  readonly clave: string | null
  readonly at: number
}

export function historialInicial(presente: Sitio): HistorialSitio {
  return { pasado: [], presente, futuro: [], clave: null, at: 0 }
}

/** An edit that gives back the very same document was none. */
export function aplicarCambio(
  historial: HistorialSitio,
  cambio: (sitio: Sitio) => Sitio,
  clave: string | null = null,
  at = Date.now(),
): HistorialSitio {
  const { pasado, presente } = historial
  const siguiente = cambio(presente)
  if (siguiente === presente) return historial
  const sigue = clave && clave === historial.clave && at - historial.at < MISMO_PASO_MS
  return {
    pasado: sigue ? pasado : [...pasado, presente].slice(-PASOS),
    presente: siguiente,
    futuro: [],
    clave: clave || null,
    at,
  }
}

export function deshacer(historial: HistorialSitio): HistorialSitio {
  const { pasado, presente, futuro } = historial
  const anterior = pasado.at(-1)
  if (!anterior) return historial
  return {
    pasado: pasado.slice(0, -1),
    presente: anterior,
    futuro: [presente, ...futuro],
    clave: null,
    at: 0,
  }
}

export function rehacer(historial: HistorialSitio): HistorialSitio {
  const { pasado, presente, futuro } = historial
  const [siguiente, ...resto] = futuro
  if (!siguiente) return historial
  return { pasado: [...pasado, presente], presente: siguiente, futuro: resto, clave: null, at: 0 }
}
