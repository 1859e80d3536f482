/*
 * Builds the queue's link to the backend: one function sends an operation, the other records a
 * refusal for the branch's managers, with PINs masked. Both go through the same `rpc`, which a
 * caller can replace.
 */
import type { Json } from '@/core/backend/esquema.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import type { EmisorCola } from '@/pos/cola/emisor.ts'
import { enviarOperacion } from '@/pos/cola/enviarOperacion.ts'
import type { LlamadorRpc } from '@/pos/cola/llamarComo.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'

export function crearEmisorCola(branchId: string, rpc: LlamadorRpc = rpcSeguro): EmisorCola {
  return {
    enviar: (op) => enviarOperacion(op, rpc),
    async registrarConflicto(op, mensaje, capturo) {
      const { data, error, status } = await rpc('registrar_conflicto_sync', {
        p_op_id: op.op_id,
        p_tipo: op.tipo,
        p_payload: payloadConflicto(op, capturo),
        p_error: mensaje,
        p_branch: branchId,
      })
      // Throwing leaves the record owed, so a later drain tries again; any other error is logged
      // and gives null.
      if (error && esErrorTransitorio(error, status)) throw new Error(error.message)
      if (error) console.error('[cola] no se registró el conflicto', error)
      else if (!data) throw new Error('El servidor no contestó')
      return error ? null : String(data)
    },
  }
}

/** What the branch's managers get to see of a refused operation. */
export function payloadConflicto({ payload, client_ts, depende_de }: OperacionCola, capturo?: string): Json {
  const oculto = Object.keys(payload).filter((campo) => campo === 'pin' || campo === 'pin_descuento')
  // The masks come last so that they overwrite the PIN fields spread from the payload.
  const datos = {
    ...payload,
    client_ts,
    depende_de,
    capturo,
    ...Object.fromEntries(oculto.map((pin) => [pin, '***'])),
  }
  // The round trip drops undefined fields, such as `capturo` when it was not given.
  return JSON.parse(JSON.stringify(datos))
}
