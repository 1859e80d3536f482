import { datosSoporte } from '@/core/dominio/datosSoporte.ts'

export function enlaceCorreoSoporte(asunto?: string): string {
  return `mailto:${datosSoporte().email}${asunto ? `?subject=${encodeURIComponent(asunto)}` : ''}`
}

/** The chat with the platform's people, or null when they have no number. */
export function enlaceChatSoporte(texto?: string): string | null {
  const { whatsapp } = datosSoporte()
  return (whatsapp && `https://wa.me/${whatsapp}${texto ? `?text=${encodeURIComponent(texto)}` : ''}`) || null
}
