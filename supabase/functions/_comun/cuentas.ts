import { Rechazo } from './servir.ts'

const LARGO_MINIMO = 8

/**
 * Marks an account whose password or address somebody else has chosen. Nobody has shown by a mail that it is his, and
 * whoever chose the password could still sign in: `plataforma_admin_agregar` takes it away first.
 */
export const deMano = { clave_ajena: true }

/** A password that somebody chose for a person of the team. */
export function exigirClave(clave: unknown): string {
  if (typeof clave === 'string' && clave.length >= LARGO_MINIMO) return clave
  throw new Rechazo(`La contraseña debe tener al menos ${LARGO_MINIMO} caracteres`)
}

/** Why the authentication refused an account, for whoever fills in the form. */
export function rechazoDeCuenta(fallo: {
  readonly code?: string | undefined
  readonly message: string
}): Error {
  if (fallo.code === 'email_exists') return new Rechazo('Ese correo ya tiene una cuenta. Usa otro.')
  if (fallo.code === 'validation_failed' || fallo.code === 'weak_password') {
    return new Rechazo('Revisa el correo y la contraseña: uno de los dos no es válido')
  }
  return new Error(fallo.message)
}
