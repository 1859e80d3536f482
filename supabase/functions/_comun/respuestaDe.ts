import { Rechazo, sesionTerminada } from './servir.ts'

interface Respuesta {
  readonly data: unknown
  readonly error: {
    readonly code: string
    readonly message: string
    readonly hint?: string | null
    readonly details?: string | null
  } | null
  readonly status: number
}

/** What the database answered. A refusal in its own words is for the person who asked. */
export async function respuestaDe<T = unknown>(llamada: PromiseLike<Respuesta>): Promise<T> {
  const { data, error, status } = await llamada
  if (error?.code === 'P0001') {
    const { message, hint, details } = error
    throw new Rechazo(message, {
      codigo: hint || undefined,
      ...(hint && details && { datos: { detalle: details } }),
    })
  }
  if (status === 401) throw sesionTerminada
  if (error) throw error
  return data as T
}
