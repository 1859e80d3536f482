import { Readable } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'

/** A server's answer, as the networks of both shells give it. */
export interface Vuelta extends Readable {
  readonly statusCode?: number
  readonly headers: Readonly<Record<string, string | readonly string[] | undefined>>
}

const SIN_CUERPO = new Set([204, 205, 304])

/**
 * Rejects what cannot be passed on, a status of 999 for instance: servers say what they like, and an error thrown while
 * listening to one would end the register.
 */
export async function comoRespuesta(vuelta: Vuelta, method: string): Promise<Response> {
  const { statusCode: status = 0 } = vuelta
  try {
    const headers = new Headers()
    for (const [nombre, valores = []] of Object.entries(vuelta.headers)) {
      for (const valor of [valores].flat()) headers.append(nombre, valor)
    }
    if (method !== 'HEAD' && !SIN_CUERPO.has(status)) {
      return new Response(Readable.toWeb(vuelta) as ReadableStream<Uint8Array>, { status, headers })
    }
    vuelta.resume()
    return new Response(null, { status, headers })
  } catch (causa) {
    vuelta.destroy()
    throw causa
  }
}
