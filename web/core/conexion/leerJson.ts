import { hablaJson } from '@/core/conexion/esDelBackend.ts'

/**
 * What an answer says, for requests that do not go through the backend's client. All that the backend answers is JSON: what
 * is none has come from a hotel's sign-in page, or from a gateway that has lost the backend, and fails like a dead line.
 * Taken for an answer, an order would count as made.
 */
export async function leerJson<Dicho extends object>(respuesta: Response): Promise<Partial<Dicho>> {
  if (hablaJson(respuesta)) {
    try {
      return (await respuesta.json()) ?? {}
    } catch (causa) {
      // Cut off in the middle.
      console.warn('[conexion] respuesta ilegible', causa)
    }
  }
  throw new TypeError('Failed to fetch: the backend does not answer')
}
