import { numeroInternacional } from '@/core/texto/numeroInternacional.ts'

interface Acceso {
  readonly nombre: string
  readonly restaurante: string
  readonly url: string
  readonly correo: string
  readonly password: string
}

/** What somebody new is told, to sign in for the first time. */
export function mensajeAcceso({ nombre, restaurante, url, correo, password }: Acceso): string {
  const saludo = ['Hola', nombre.trim()].filter(Boolean).join(' ')
  return [
    `${saludo}, ya tienes acceso al punto de venta de ${restaurante}.`,
    `Entra en: ${url}`,
    `Correo: ${correo.trim().toLowerCase()}`,
    `Contraseña: ${password}`,
  ].join('\n')
}

/**
 * Opens a chat with this text; null where it is not certain whose number that is, since the text holds a password. Outside
 * Mexico a number needs its country's code: many a cook in Texas has one from across the border, of ten digits too.
 */
export function enlaceWhatsAppAcceso(telefono: string, texto: string, pais: string): string | null {
  const numero = numeroInternacional(telefono, pais === 'MX' ? pais : '')
  return numero && `https://wa.me/${numero}?text=${encodeURIComponent(texto)}`
}
