/** The words that came with a failure; `respaldo` where there are none. */
export function mensajeError(error: unknown, respaldo: string): string {
  const { message } = (error ?? {}) as { message?: unknown }
  return (typeof message === 'string' && message.trim()) || respaldo
}
