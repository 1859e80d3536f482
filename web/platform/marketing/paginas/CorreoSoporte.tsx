import { datosSoporte } from '@/core/dominio/datosSoporte.ts'
import { enlaceCorreoSoporte } from '@/platform/marketing/contenido/enlacesSoporte.ts'

/** The support's address, to press inside a text. */
export function CorreoSoporte() {
  return (
    <a
      href={enlaceCorreoSoporte()}
      className="font-semibold text-enfasis underline underline-offset-4 [overflow-wrap:anywhere]"
    >
      {datosSoporte().email}
    </a>
  )
}
