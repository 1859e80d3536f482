import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { OperacionNueva } from '@/pos/cola/dependencias.ts'
import type { OperacionCola, PedidoEnCola } from '@/pos/cola/OperacionCola.ts'

/**
 * What to send of a refused operation when somebody has done as the refusal says. As it was, it would be refused for ever.
 * `sesionId` is the cashier's open drawer.
 */
export function paraReintentar(op: OperacionCola, sesionId: string | undefined): OperacionNueva {
  // The round's order was charged or cancelled meanwhile.
  if (op.tipo === 'agregar_ronda' && op.pista === 'pedido_cerrado') {
    return { tipo: 'crear_pedido', payload: { ...sinSuMesa(op.payload), order_id: nuevoUuid() } }
  }
  // The charge's drawer was counted before the customer paid, and the money lies in the next one.
  if (op.tipo === 'cobrar' && sesionId && op.pista === 'caja_cerrada') {
    return { tipo: op.tipo, payload: { ...op.payload, session_id: sesionId } }
  }
  return op
}

/**
 * The order without its table. The next guests may sit there by now and would pay for the round, so it gets an account
 * of its own.
 */
function sinSuMesa(pedido: PedidoEnCola): PedidoEnCola {
  if (!pedido.table_id) return pedido
  const nombre = pedido.table_number ? `Mesa ${pedido.table_number}` : 'Mesa'
  const cliente = { id: null, telefono: null, direccion: null, ...pedido.cliente, nombre }
  return { ...pedido, tipo: 'para_llevar', table_id: null, table_number: null, guests: null, cliente }
}
