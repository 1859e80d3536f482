import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { numeroInternacional } from '@/core/texto/numeroInternacional.ts'
import { primerNumero, soloDigitos } from '@/core/texto/telefono.ts'

/**
 * By which a chat with the restaurant opens: the digits it gave, and its country's code where they lack one. Owners write
 * "55 1234 5678", and a chat with that number alone goes to somebody in Brazil.
 */
export function numeroDeChat(whatsapp: string | null | undefined): string {
  return (
    numeroInternacional(whatsapp ?? '', empresaActual()?.country ?? '') ?? soloDigitos(primerNumero(whatsapp))
  )
}
