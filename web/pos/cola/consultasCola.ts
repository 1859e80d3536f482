import { estaBloqueada, porId } from '@/pos/cola/dependencias.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'

export interface ConteosCola {
  /** Still to be sent, those that are held back included. */
  readonly pendientes: number
  readonly rechazados: number
  readonly bloqueados: number
}

export function porEnviar(op: OperacionCola): boolean {
  return op.estado === 'pendiente' || op.estado === 'enviando'
}

/** Whether the branch's managers have still to be told that it was refused. */
export function porRegistrar(op: OperacionCola): boolean {
  return op.estado === 'rechazado' && op.conflicto_pendiente === true
}

/** Whether it is money that was taken and that the backend has not booked, and will not by itself. */
export function esCobroSinRegistrar(op: OperacionCola): op is OperacionCola<'cobrar'> {
  return op.tipo === 'cobrar' && (op.estado === 'rechazado' || op.estado === 'diferencia')
}

export function contarCola(ops: readonly OperacionCola[]): ConteosCola {
  const operaciones = porId(ops)
  const pendientes = ops.filter(porEnviar)
  return {
    pendientes: pendientes.length,
    rechazados: ops.filter(({ estado }) => estado === 'rechazado').length,
    bloqueados: pendientes.filter((op) => estaBloqueada(op, operaciones)).length,
  }
}

/** Orders that exist on this device alone: asking the backend about them is in vain. */
export function pedidosOfflinePendientes(ops: readonly OperacionCola[]): Set<string> {
  return new Set(
    ops.flatMap((op) => (op.tipo === 'crear_pedido' && porEnviar(op) ? [op.payload.order_id] : [])),
  )
}

/**
 * Whether the queue still has to send something about one of these orders or sessions. What follows must then go
 * through the queue too, or it would reach the backend first.
 */
export function tieneOperacionesPendientes(
  ops: readonly OperacionCola[],
  ids: Iterable<string | null | undefined>,
): boolean {
  return hablaDe(ops.filter(porEnviar), ids)
}

/** Whether one of the operations is about one of these orders or sessions. */
export function hablaDe(ops: readonly OperacionCola[], ids: Iterable<string | null | undefined>): boolean {
  const buscados = new Set(ids)
  return ops.some(({ payload }) => {
    const { order_id, session_id, order_ids = [] } = payload as Referencias
    return [order_id, session_id, ...order_ids].some((id) => id !== undefined && buscados.has(id))
  })
}

interface Referencias {
  readonly order_id?: string
  readonly session_id?: string
  readonly order_ids?: readonly string[]
}
