/*
 * Shows, for a person already added, how to pass on the sign-in details. One message is built from
 * name, address and password, and it serves both the copy button and the WhatsApp link. Without a
 * password there is nothing to share, and a hint takes their place.
 */
import { Copy, MessageCircle } from 'lucide-react'
import { useTenant } from '@/core/empresa/useTenant.ts'
import type { Invitacion } from '@/platform/onboarding/equipo/Invitacion.ts'
import { enlaceWhatsAppAcceso, mensajeAcceso } from '@/platform/onboarding/equipo/mensajeAcceso.ts'
import { Button } from '@/ui/Button.tsx'
import { copiarTexto } from '@/ui/copiarTexto.ts'

interface CompartirAccesoProps {
  readonly persona: Invitacion
  readonly restaurante: string
  /** Where people sign in. */
  readonly url: string
}

/** Hands somebody who was added the way in, as long as this page knows the password. */
export function CompartirAcceso({ persona, restaurante, url }: CompartirAccesoProps) {
  // Stays above the early return, since hooks must run in the same order on every render.
  const { company } = useTenant()
  const { full_name, email, telefono, password } = persona
  // Empty after a restored draft: restaurarInvitaciones gives added people an empty password
  // instead of a new one, which would not match their account.
  if (!password) {
    return <p className="text-sm">Agregado. Si no anotaste su contraseña, cámbiala en Colaboradores.</p>
  }
  const texto = mensajeAcceso({ nombre: full_name, restaurante, url, correo: email, password })
  // Worked out on each render from the current phone, which can still be edited after adding.
  // Without a link the button is left out and copying remains.
  const chat = enlaceWhatsAppAcceso(telefono, texto, company?.country ?? '')
  return (
    <div className="flex flex-wrap items-center gap-2">
      <p className="mr-auto text-sm font-medium">Agregado. Comparte su acceso:</p>
      <Button
        variant="outline"
        onClick={() =>
          void copiarTexto(
            texto,
            `Acceso de ${full_name.trim()} copiado`,
            'No se pudo copiar. Anota el correo y la contraseña que se ven en pantalla.',
          )
        }
      >
        <Copy aria-hidden />
        Copiar acceso
      </Button>
      {chat && (
        <Button asChild variant="outline">
          <a href={chat} target="_blank" rel="noopener noreferrer">
            <MessageCircle aria-hidden />
            Enviar por WhatsApp
            <span className="sr-only"> (se abre en otra pestaña)</span>
          </a>
        </Button>
      )}
    </div>
  )
}
