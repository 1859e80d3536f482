import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'

const CLAVE = 'tavrix-adelanto-reloj'
const MINUTO_MS = 60_000

// Kept, because a till that is started without network would date its sales by its own clock.
let guardadoMs = Number(recordado(CLAVE)) || 0
let adelantoMs = guardadoMs

/**
 * Learns the backend's time from an answer: to the second, and a little late. Not from a file's, which may be an old
 * copy.
 */
export function notarHoraServidor(respuesta: Response): void {
  const hora = Date.parse(respuesta.headers.get('date') ?? '')
  if (Number.isNaN(hora)) return
  adelantoMs = hora - Date.now()
  // Answers are late by seconds, each by others.
  if (Math.abs(adelantoMs - guardadoMs) < MINUTO_MS) return
  guardadoMs = adelantoMs
  recordar(CLAVE, String(adelantoMs))
}

/** Now, by the clock that dates the backend's rows. The device's own may be hours off. */
export function ahoraServidor(): number {
  return Date.now() + adelantoMs
}

/** Now, as rows keep it. A till whose clock is a day behind would book its sales on yesterday. */
export function momentoServidor(): string {
  return new Date(ahoraServidor()).toISOString()
}
