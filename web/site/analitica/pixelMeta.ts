import { enAppNativa } from '@/core/direccion/enAppNativa.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'

const BIBLIOTECA = 'https://connect.facebook.net/en_US/fbevents.js'
const ID_VALIDO = /^\d{6,20}$/

/** The function that pages call; until Meta's library has loaded, it keeps the calls for it. */
interface Pixel {
  (...llamada: unknown[]): void
  callMethod?: (...llamada: unknown[]) => void
  push: Pixel
  loaded: boolean
  version: string
  queue: unknown[][]
}

declare global {
  interface Window {
    fbq?: Pixel
    _fbq?: Pixel
  }
}

let cargado = false

/** Brings in the restaurant's Meta pixel, which counts the page on which it starts. */
export function cargarPixelMeta(): void {
  if (cargado || enAppNativa()) return
  const id = idDelPixel()
  if (!id) return
  cargado = true
  if (window.fbq) return

  const pixel = crearPixel()
  window.fbq = pixel
  window._fbq ??= pixel
  const script = document.createElement('script')
  script.async = true
  script.src = BIBLIOTECA
  document.head.prepend(script)
  pixel('init', id)
  pixel('track', 'PageView')
}

/** Sends an event to the pixel, if the page has one. */
export function enviarAlPixel(evento: string, datos: object, idEvento?: string): void {
  window.fbq?.('track', evento, datos, ...(idEvento ? [{ eventID: idEvento }] : []))
}

/** By these the restaurant's own notice of a purchase is joined with what its pixel has seen. */
export function cookiesPixelMeta(): { readonly fbp: string | null; readonly fbc: string | null } {
  // In a cookie a plus is itself, not a blank.
  const galletas = new URLSearchParams(
    globalThis.document?.cookie.replaceAll('+', '%2B').replaceAll('; ', '&'),
  )
  return { fbp: galletas.get('_fbp'), fbc: galletas.get('_fbc') }
}

/** The restaurant's pixel; null where it has none, or what was typed is none. */
export function idDelPixel(): string | null {
  const empresa = empresaActual()
  const id = empresa?.public_integrations?.meta_pixel?.pixel_id || empresa?.branding.meta_pixel_id
  const texto = String(id ?? '').trim()
  return ID_VALIDO.test(texto) ? texto : null
}

function crearPixel(): Pixel {
  const pixel = ((...llamada: unknown[]) => {
    if (pixel.callMethod) pixel.callMethod(...llamada)
    else pixel.queue.push(llamada)
  }) as Pixel
  return Object.assign(pixel, { push: pixel, loaded: true, version: '2.0', queue: [] })
}
