import { PROTOCOLO_MOVIL } from '@/core/dominio/protocoloMovil.ts'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { paginaServida } from '@/core/sitio/paginaServida.ts'

/** Origin that links to the restaurant's public site begin with, also where the page itself has no web address. */
export function origenSitioPublico(): string {
  const pagina = typeof window === 'undefined' ? null : window.location
  const tieneDireccion =
    pagina && ![PROTOCOLO_MOVIL, 'file:'].includes(pagina.protocol) && pagina.hostname !== 'localhost'
  if (tieneDireccion) return pagina.origin

  // The server draws the page for the host that was asked, whatever site the restaurant names as its own.
  const servida = pagina ? null : paginaServida()
  if (servida) return `https://${servida.host}`

  const empresa = empresaActual()
  const sitio = empresa?.contact.website?.trim().replace(/\/$/, '')
  if (sitio) return /^https?:\/\//.test(sitio) ? sitio : `https://${sitio}`
  if (empresa?.slug) return urlRestaurante(empresa.slug)
  return pagina?.origin ?? ''
}
