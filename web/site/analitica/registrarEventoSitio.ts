import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Database } from '@/core/backend/esquema.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { esUuid } from '@/core/texto/esUuid.ts'
import { idVisitante, origenVisita, sesionVisita } from '@/site/analitica/visita.ts'

type FilaEvento = Database['public']['Tables']['site_events']['Insert']

interface DetallesEvento {
  readonly productId?: string | undefined
  readonly value?: number | undefined
  readonly orderId?: string | undefined
}

const ROBOTS = /bot|crawl|spider|headless|preview|facebookexternalhit|whatsapp|lighthouse|prerender/i
const PANTALLA_DE_TELEFONO = '(max-width: 767px)'

/** Notes what a visitor did, for the restaurant's figures. Nobody waits for it and nothing breaks when it fails. */
export function registrarEventoSitio(event: FilaEvento['event'], detalles: DetallesEvento = {}): void {
  try {
    if (navigator.webdriver || ROBOTS.test(navigator.userAgent)) return
    const fila = filaDe(event, detalles)
    if (fila) void clienteBackend.from('site_events').insert(fila).then()
  } catch {
    // Without storage there is no visit to count.
  }
}

function filaDe(
  event: FilaEvento['event'],
  { productId, value, orderId }: DetallesEvento,
): FilaEvento | null {
  const session_id = sesionVisita()
  const company_id = idEmpresaActual()
  if (!company_id) return null
  const { s, c, r } = origenVisita()
  return {
    company_id,
    visitor_id: idVisitante(),
    session_id,
    event,
    path: window.location.pathname.slice(0, 200),
    product_id: soloUuid(productId),
    value: Number.isFinite(value) ? value : null,
    order_id: soloUuid(orderId),
    referrer: r?.slice(0, 200) || null,
    utm_source: s?.slice(0, 80) || null,
    utm_campaign: c?.slice(0, 80) || null,
    device: window.matchMedia(PANTALLA_DE_TELEFONO).matches ? 'movil' : 'escritorio',
  }
}

function soloUuid(id: string | undefined): string | null {
  return id && esUuid(id) ? id : null
}
