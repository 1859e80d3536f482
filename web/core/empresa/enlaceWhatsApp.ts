import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { numeroDeChat } from '@/core/empresa/numeroDeChat.ts'

/** Opens a chat with the restaurant; null when it has given no number. */
export function enlaceWhatsApp(texto?: string): string | null {
  const numero = numeroDeChat(empresaActual()?.contact.whatsapp)
  if (!numero) return null
  return `https://wa.me/${numero}${texto ? `?text=${encodeURIComponent(texto)}` : ''}`
}
