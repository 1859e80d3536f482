import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { numeroInternacional } from '@/core/texto/numeroInternacional.ts'
import { soloDigitos } from '@/core/texto/telefono.ts'

/** By which a chat with the restaurant opens: the digits it gave, and its country's code before a short number without one. */
export function numeroDeChat(whatsapp: string | null | undefined): string {
  const completo =
    largoTelefono() < 10 ? numeroInternacional(whatsapp ?? '', empresaActual()?.country ?? '') : null
  return completo ?? soloDigitos(whatsapp)
}
