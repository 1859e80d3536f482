import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

/** A visit is over once this long has passed without an event. */
const PAUSA_MS = 30 * 60 * 1000

const VISITANTE = claveAlmacenamiento('visitante')
const SESION = claveAlmacenamiento('sesion')
const ULTIMO_EVENTO = claveAlmacenamiento('sesion-t')
const ORIGEN = claveAlmacenamiento('utm')

/** What brought the visitor: source, campaign, and the host whose link was followed. */
interface OrigenVisita {
  readonly s?: string
  readonly c?: string
  readonly r?: string
}

/** The browser's own id, the same on every visit. */
export function idVisitante(): string {
  const guardado = localStorage.getItem(VISITANTE)
  if (guardado) return guardado
  const nuevo = nuevoUuid()
  localStorage.setItem(VISITANTE, nuevo)
  return nuevo
}

/** The id of the current visit, which this call keeps alive. A new visit notes where it came from. */
export function sesionVisita(): string {
  const ahora = Date.now()
  let sesion = localStorage.getItem(SESION)
  if (!sesion || ahora - Number(localStorage.getItem(ULTIMO_EVENTO)) > PAUSA_MS) {
    sesion = nuevoUuid()
    localStorage.setItem(SESION, sesion)
    localStorage.setItem(ORIGEN, JSON.stringify(leerOrigen()))
  }
  localStorage.setItem(ULTIMO_EVENTO, String(ahora))
  return sesion
}

export function origenVisita(): OrigenVisita {
  try {
    return JSON.parse(localStorage.getItem(ORIGEN) ?? '{}') ?? {}
  } catch {
    return {}
  }
}

function leerOrigen(): OrigenVisita {
  const consulta = new URLSearchParams(window.location.search)
  const { referrer } = document
  const deOtroSitio = URL.canParse(referrer) && !referrer.includes(window.location.host)
  return {
    s: consulta.get('utm_source') ?? (consulta.has('fbclid') ? 'facebook_ads' : ''),
    c: consulta.get('utm_campaign') ?? '',
    r: deOtroSitio ? new URL(referrer).host : '',
  }
}
