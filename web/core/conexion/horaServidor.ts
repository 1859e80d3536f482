let adelantoMs = 0

/**
 * Learns the backend's time from an answer: to the second, and a little late. Not from a file's, which may be an old
 * copy.
 */
export function notarHoraServidor(respuesta: Response): void {
  const hora = Date.parse(respuesta.headers.get('date') ?? '')
  if (!Number.isNaN(hora)) adelantoMs = hora - Date.now()
}

/** Now, by the clock that dates the backend's rows. The device's own may be hours off. */
export function ahoraServidor(): number {
  return Date.now() + adelantoMs
}

/** Now, as rows keep it. A till whose clock is a day behind would book its sales on yesterday. */
export function momentoServidor(): string {
  return new Date(ahoraServidor()).toISOString()
}
