import { enlaceWhatsApp } from '@/core/empresa/enlaceWhatsApp.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'
import { textoOpcional } from '@/core/texto/textoOpcional.ts'

export interface Contacto {
  readonly ciudad: string
  /** Address and city, as far as they are known. */
  readonly domicilio: string
  readonly telefono: string
  readonly correo: string | undefined
  readonly whatsapp: { readonly enlace: string; readonly numero: string } | null
}

/** How the restaurant can be reached, in the words in which its pages say it. */
export function useContacto(): Contacto {
  const { contact } = useTenant()
  const ciudad = textoOpcional(contact.city) ?? ''
  const enlace = enlaceWhatsApp()
  return {
    ciudad,
    domicilio: [textoOpcional(contact.address), ciudad].filter(Boolean).join(', '),
    telefono: formatearTelefono(textoOpcional(contact.phone)),
    correo: textoOpcional(contact.email),
    whatsapp: enlace ? { enlace, numero: formatearTelefono(contact.whatsapp) } : null,
  }
}
