import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'

export type LlamadorRpc = typeof rpcSeguro

/** Calls in this person's name alone: somebody else may sign in at the till while its queue is being sent. */
export function llamarComo(userId: string): LlamadorRpc {
  return async (nombre, argumentos) => {
    if (leerSesionGuardada()?.user.id === userId) {
      return rpcSeguro(nombre, argumentos, { esperaMs: PACIENCIA_LARGA_MS })
    }
    return { data: null, error: { message: 'La sesión es de otra persona', code: '' }, status: 0 }
  }
}
