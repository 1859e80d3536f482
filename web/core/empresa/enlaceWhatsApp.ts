import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { soloDigitos } from '@/core/texto/telefono.ts'

/** Opens a chat with the restaurant; null when it has given no number. */
export function enlaceWhatsApp(texto?: string): string | null {
  const numero = soloDigitos(empresaActual()?.contact.whatsapp)
  if (!numero) return null
  return `https://wa.me/${numero}${texto ? `?text=${encodeURIComponent(texto)}` : ''}`
}
