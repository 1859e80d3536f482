/** How the database itself refuses, as against its functions, which say in Spanish what is wrong. */
const DEL_MOTOR = /^\d[\dA-Z]{4}$/
/** What was typed is too large, too long, or nothing that its column takes. */
const NO_CABE = new Set(['22001', '22003', '23514'])

/** The session's token has ended, or was never valid; or the session was ended before it. */
const SIN_SESION = new Set(['PGRST301', 'PGRST303', 'PT401'])

/** Accounts are refused in English. */
const DE_CUENTAS: Readonly<Record<string, string>> = {
  invalid_credentials: 'Correo o contraseña incorrectos.',
  email_not_confirmed: 'Falta confirmar tu correo: abre el enlace que te mandamos.',
  email_exists: 'Ese correo ya tiene cuenta.',
  user_already_exists: 'Ese correo ya tiene cuenta.',
  email_address_invalid: 'Revisa el correo: no parece completo.',
  over_request_rate_limit: 'Son demasiados intentos. Espera unos minutos.',
  over_email_send_rate_limit: 'Revisa si ya te llegó nuestro correo. Para pedir otro, espera unos minutos.',
  validation_failed: 'Revisa lo que escribiste.',
  weak_password: 'Esa contraseña es muy fácil de adivinar: escribe una más larga.',
  same_password: 'Esa es tu contraseña de antes: escribe otra.',
  user_banned: 'Esa cuenta está cerrada.',
}

/** Nobody was sent a mail: as many were asked for as go out in an hour. */
const SIN_MAS_CORREOS = /rate limit exceeded/i

/** The words that came with a failure; `respaldo` where there are none that a person could read. */
export function palabrasDelError(error: unknown, respaldo: string): string {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown }
  if (typeof code === 'string' && DEL_MOTOR.test(code)) {
    return NO_CABE.has(code)
      ? 'Revisa lo que escribiste: hay un número o un texto que no se puede guardar.'
      : respaldo
  }
  if (SIN_SESION.has(String(code))) return 'Tu sesión terminó: vuelve a entrar.'
  if (code === 'over_email_send_rate_limit' && SIN_MAS_CORREOS.test(String(message))) {
    return 'Se pidieron muchos correos y el tuyo no salió. Intenta de nuevo en una hora.'
  }
  if (typeof code === 'string' && Object.hasOwn(DE_CUENTAS, code)) return DE_CUENTAS[code] ?? respaldo
  return (typeof message === 'string' && message.trim()) || respaldo
}
