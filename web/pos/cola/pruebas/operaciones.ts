/*
 * Builds queue operations for tests from a type and the few payload fields that matter. The
 * compiler checks those fields against the payload of that type; a cast then hides that the others
 * are missing, so code that reads one gets undefined.
 */
import type { OperacionNueva } from '@/pos/cola/dependencias.ts'
import type { PayloadsCola } from '@/pos/cola/OperacionCola.ts'

// Operations with just the fields that a test is about.

const nueva = <Tipo extends keyof PayloadsCola>(tipo: Tipo, payload: Partial<PayloadsCola[Tipo]>) =>
  ({ tipo, payload }) as unknown as OperacionNueva

/**
 * Without item ids, as in pedido('p1'), the order has an empty list.
 */
const renglones = (ids: readonly string[]) => ids.map((id) => ({ id, quantity: 1 }) as never)

export const apertura = (session_id: string) => nueva('abrir_caja', { session_id, fondo: 500 })
export const pedido = (order_id: string, ...items: string[]) =>
  nueva('crear_pedido', { order_id, items: renglones(items) })
export const ronda = (order_id: string, ...items: string[]) =>
  nueva('agregar_ronda', { order_id, items: renglones(items) })
export const cancelacion = (order_id: string, item_id: string) =>
  nueva('cancelar_item', { order_id, item_id })
export const cobro = (order_ids: string[], session_id = 'caja') =>
  nueva('cobrar', { order_ids, session_id, pagos: [] })
export const retiro = (session_id: string) => nueva('retiro', { session_id, monto: 100 })
