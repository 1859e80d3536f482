import { esPuertaCaida } from '@/core/conexion/puertaCaida.ts'

const SIN_RESPUESTA = new Set(['AuthRetryableFetchError', 'AbortError', 'TimeoutError'])
const RECHAZOS = new Set([400, 401, 403, 404, 422])

const TEXTO_DE_RED =
  /failed to fetch|network ?error|load failed|fetch failed|network request failed|err_(internet|name_not_resolved|network|connection)|abort|timed? ?out|offline/i

/**
 * Whether the backend could not be reached, as against having refused. Session, restaurant and branch go on with
 * what the device remembers only in the first case; what cannot be told apart counts as a refusal.
 *
 * An answer that carries a code comes from the database itself, whatever its status.
 */
export function esErrorDeRed(error: unknown, estadoHttp?: number): boolean {
  if (!error || estadoHttp === 401 || estadoHttp === 403) return false
  const { name, message, code, status } = error as Record<string, unknown>
  const estado = typeof status === 'number' ? status : estadoHttp

  if (estado !== undefined && RECHAZOS.has(estado)) return false
  if (typeof name === 'string' && SIN_RESPUESTA.has(name)) return true
  if (typeof code === 'string' && code) return false
  if (estado !== undefined && (estado === 0 || esPuertaCaida(estado))) return true
  return TEXTO_DE_RED.test(`${name} ${message}`) || navigator.onLine === false
}
