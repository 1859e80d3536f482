/*
 * Maps a restaurant's record to the fields a ticket shows, each with its own fallback where one
 * exists. With no `empresa` the name is empty and logo, WhatsApp and site are null.
 */
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import type { DatosTicket } from '@/printing/DatosTicket.ts'

/** What tickets say about the restaurant. */
export function empresaEnTicket(empresa: Empresa | null): DatosTicket['empresa'] {
  const { branding = {}, contact = {}, slug, name = '' } = empresa ?? {}
  // `||` rather than `??`, so an empty ticket logo also gives way to the general one.
  const logo = branding.ticket_logo_url || branding.logo_url
  return {
    nombre: name,
    logoUrl: logo ? urlArchivo(logo) : null,
    pie: branding.ticket_footer,
    whatsapp: contact.whatsapp || contact.phone || null,
    sitio: contact.website || (slug ? `${slug}.${dominioRaiz()}` : null),
    instagram: contact.instagram,
    facebook: contact.facebook,
    tiktok: contact.tiktok,
  }
}
