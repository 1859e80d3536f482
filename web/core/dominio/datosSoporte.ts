import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'

interface DatosSoporte {
  readonly email: string
  /** In international digits; empty when the platform has none. */
  readonly whatsapp: string
}

/** How restaurants reach the platform's own people. */
export function datosSoporte(): DatosSoporte {
  return {
    email: (import.meta.env.VITE_SOPORTE_EMAIL ?? '').trim() || `soporte@${dominioRaiz()}`,
    whatsapp: (import.meta.env.VITE_SOPORTE_WHATSAPP ?? '').replace(/\D/g, ''),
  }
}
