import { soloDigitos } from '@/core/texto/telefono.ts'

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

const LARGO_NACIONAL = 10

/**
 * Opens a chat with this text; null where it is not certain whose number that is, since the text holds a password. Only
 * in Mexico is a number of ten digits known to lack its country's code.
 */
export function enlaceWhatsAppAcceso(telefono: string, texto: string, pais: string): string | null {
  const internacional = /^\s*(\+|00)/.test(telefono)
  const digitos = soloDigitos(telefono).replace(/^00/, '')
  const nacional = digitos.length === LARGO_NACIONAL && !internacional
  const numero = nacional && pais === 'MX' ? `52${digitos}` : digitos
  // No country's code begins with a zero: "01 55 …" is how one used to dial within Mexico.
  if (numero.length <= LARGO_NACIONAL || numero.length > 15 || digitos.startsWith('0')) return null
  return `https://wa.me/${numero}?text=${encodeURIComponent(texto)}`
}
