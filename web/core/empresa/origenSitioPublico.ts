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

  // What a restaurant names as its website may be its page in a social network, where no link of ours opens anything.
  const slug = empresaActual()?.slug
  return slug ? urlRestaurante(slug) : (pagina?.origin ?? '')
}
