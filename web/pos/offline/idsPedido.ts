import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

/**
 * The ids of an order, its round and its lines, made before the first attempt to send it. When only the answer is lost,
 * the queue brings the order again under the same ids, and screens know it for the one that they already show.
 */
export interface IdsPedido {
  readonly orderId: string
  readonly batchId: string
  readonly lineas: readonly string[]
}

export function nuevosIds(lineas: readonly unknown[]): IdsPedido {
  return { orderId: nuevoUuid(), batchId: nuevoUuid(), lineas: lineas.map(nuevoUuid) }
}
