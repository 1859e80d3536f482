import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import type { ResultadoEnvio } from '@/pos/cola/emisor.ts'
import { ESPERA_BLOQUEO_PIN_MS } from '@/pos/cola/esperas.ts'
import { llamar } from '@/pos/cola/llamadas.ts'
import type { LlamadorRpc } from '@/pos/cola/llamarComo.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { traePista } from '@/pos/cola/pistaDeRechazo.ts'

/** Carries out one operation of the queue at the backend. */
export async function enviarOperacion(
  op: OperacionCola,
  rpc: LlamadorRpc = rpcSeguro,
): Promise<ResultadoEnvio> {
  const { data, error, status, falta, ids } = await llamar(op, op.op_id, { rpc, enVivo: false })
  if (!error) {
    return data === null || falta
      ? { tipo: 'red', error: falta ?? 'El servidor no contestó' }
      : { tipo: 'ok', ids }
  }
  const mensaje = error.message || 'Error del servidor'
  if (traePista(error, 'muchos_intentos')) {
    return { tipo: 'esperar', error: mensaje, esperaMs: ESPERA_BLOQUEO_PIN_MS }
  }
  return esErrorTransitorio(error, status)
    ? { tipo: 'red', error: mensaje }
    : { tipo: 'rechazo', error: mensaje, pista: error.hint }
}
