import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Database } from '@/core/backend/esquema.ts'
import { PACIENCIA_MS } from '@/core/conexion/limiteDeEspera.ts'

type Funciones = Database['public']['Functions']

export interface ErrorDeLlamada {
  readonly message: string
  readonly code: string
  readonly details?: string | null
  readonly hint?: string | null
  /** As that of the answer: by it `mensajeDeError` and others tell whether anybody answered. */
  readonly status?: number
}

export interface RespuestaDeLlamada<Datos> {
  readonly data: Datos | null
  readonly error: ErrorDeLlamada | null
  /** 0 when nothing came back. */
  readonly status: number
}

/**
 * Calls a backend function and never throws: what was thrown becomes an answer with status 0, and so does silence for
 * longer than the caller waits.
 */
export async function rpcSeguro<Nombre extends keyof Funciones & string>(
  nombre: Nombre,
  argumentos: Funciones[Nombre]['Args'],
  { esperaMs = PACIENCIA_MS }: { readonly esperaMs?: number } = {},
): Promise<RespuestaDeLlamada<Funciones[Nombre]['Returns']>> {
  try {
    const { data, error, status } = await clienteBackend
      .rpc(nombre, argumentos as never)
      .abortSignal(AbortSignal.timeout(esperaMs))
    return { data, error: error && { ...error, status }, status }
  } catch (causa) {
    return {
      data: null,
      error: { message: causa instanceof Error ? causa.message : String(causa), code: '', status: 0 },
      status: 0,
    }
  }
}
