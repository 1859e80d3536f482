/*
 * Picks the address for the QR code by the design's type.
 */
import type { DatosTicket } from '@/printing/DatosTicket.ts'
import type { DisenoTicket } from '@/printing/DisenoTicket.ts'

/** Where the ticket's QR code leads; null for no code. */
export function urlQrTicket({ qr }: DisenoTicket, { empresa, sucursal }: DatosTicket): string | null {
  switch (qr.tipo) {
    case 'ninguno':
      return null
    case 'resena':
      // An empty address also counts as none.
      return sucursal?.resenaUrl || null
    case 'sitio':
      if (!empresa.sitio) return null
      return /^https?:\/\//.test(empresa.sitio) ? empresa.sitio : `https://${empresa.sitio}`
    case 'personalizado':
      return qr.url || null
  }
}
