export const ENLACE_CADUCADO = 'El enlace caducó o ya se usó. Pide uno nuevo.'

/** Why no mail was sent, out of the words of the authentication service. */
export function mensajeDeEnvio(rechazo: string): string {
  return /rate limit|security purposes/i.test(rechazo)
    ? 'Ya se pidió un enlace hace un momento. Espera un minuto e inténtalo de nuevo.'
    : 'No se pudo enviar el correo. Inténtalo de nuevo.'
}

/** Why the new password was not saved. */
export function mensajeDeGuardado(rechazo: string): string {
  if (/session/i.test(rechazo)) return ENLACE_CADUCADO
  if (/different from the old/i.test(rechazo)) return 'Esa es tu contraseña actual. Escribe una distinta.'
  return 'No se pudo guardar la contraseña. Inténtalo de nuevo.'
}

export function revisarClave(clave: string, repetida: string): string | null {
  if (clave.length < 8) return 'Usa al menos 8 caracteres.'
  return clave === repetida ? null : 'Las contraseñas no coinciden.'
}
