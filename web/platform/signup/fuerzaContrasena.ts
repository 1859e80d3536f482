/*
 * Scores a password by length and mix of characters, and puts that score into words for whoever is
 * typing.
 */
import { LARGO_CLAVE } from '@/platform/signup/reglasRegistro.ts'

const ETIQUETAS_FUERZA = ['Aceptable', 'Buena', 'Muy buena', 'Excelente']

/** From 0 for a password that is too short to 4; -1 while nothing is typed. */
export function fuerzaContrasena(clave: string): number {
  if (!clave) return -1
  if (clave.length < LARGO_CLAVE) return 0
  // `DoceLetras 7` earns all of these: 12 characters, both cases, and a digit beside a space, so 1
  // + 3 = 4.
  const meritos = [
    clave.length >= 12,
    /[a-z]/.test(clave) && /[A-Z]/.test(clave),
    /\d/.test(clave) && /[^a-z\d]/i.test(clave),
  ]
  return 1 + meritos.filter(Boolean).length
}

export function textoFuerza(clave: string): string {
  const fuerza = fuerzaContrasena(clave)
  if (fuerza < 0) return `Mínimo ${LARGO_CLAVE} caracteres`
  const faltan = LARGO_CLAVE - clave.length
  // Strength 0 looks up index -1, finds nothing and falls through to the count: `cinco` gives
  // `Faltan 3`.
  return ETIQUETAS_FUERZA[fuerza - 1] ?? `${faltan === 1 ? 'Falta' : 'Faltan'} ${faltan}`
}
