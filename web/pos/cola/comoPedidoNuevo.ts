import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'

/**
 * What to send of a refused operation. A round whose order was charged or cancelled meanwhile begins an order of its own,
 * as the refusal says: as it was, it would be refused for ever.
 */
export function comoPedidoNuevo(op: OperacionCola): Pick<OperacionCola, 'tipo' | 'payload'> {
  return op.tipo === 'agregar_ronda' && /abre uno nuevo/.test(op.error ?? '')
    ? { tipo: 'crear_pedido', payload: { ...op.payload, order_id: nuevoUuid() } }
    : { tipo: op.tipo, payload: op.payload }
}
