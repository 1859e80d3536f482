/** How the database itself refuses, as against its functions, which say in Spanish what is wrong. */
const DEL_MOTOR = /^\d[\dA-Z]{4}$/
/** What was typed is too large, too long, or nothing that its column takes. */
const NO_CABE = new Set(['22001', '22003', '23514'])

/** The session's token has ended, or was never valid; or the session was ended before it. */
const SIN_SESION = new Set(['PGRST301', 'PGRST303', 'PT401'])

/** The words that came with a failure; `respaldo` where there are none that a person could read. */
export function palabrasDelError(error: unknown, respaldo: string): string {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown }
  if (typeof code === 'string' && DEL_MOTOR.test(code)) {
    return NO_CABE.has(code)
      ? 'Revisa lo que escribiste: hay un número o un texto que no se puede guardar.'
      : respaldo
  }
  if (SIN_SESION.has(String(code))) return 'Tu sesión terminó: vuelve a entrar.'
  return (typeof message === 'string' && message.trim()) || respaldo
}
