import type { Fila } from '@/core/backend/Fila.ts'
import { agrupar } from '@/core/colecciones/agrupar.ts'
import { claveDeCuenta } from '@/core/pedidos/claveDeCuenta.ts'

export type PedidoEncargado = Pick<
  Fila<'orders'>,
  | 'id'
  | 'status'
  | 'is_takeaway'
  | 'table_id'
  | 'paid_at'
  | 'total'
  | 'discount_amount'
  | 'tips'
  | 'payment_method'
  | 'created_at'
> & {
  readonly table: { readonly table_number: number } | null
  readonly items: readonly Pick<
    Fila<'order_items'>,
    'id' | 'product_name' | 'quantity' | 'subtotal' | 'notes'
  >[]
}

/** What guests paid, or will pay, at once. */
export interface CuentaEncargado {
  readonly key: string
  readonly tableNumber: number | null
  readonly isTakeaway: boolean
  /** The oldest first. */
  readonly orders: readonly PedidoEncargado[]
  readonly totalAmount: number
  readonly tipsAmount: number
  readonly isClosed: boolean
  readonly paymentMethod: string | null
  readonly firstOrderDate: string
  readonly lastOrderDate: string
}

/** The accounts that the orders make up, that of the latest order first. */
export function agruparCuentas(pedidos: readonly PedidoEncargado[]): CuentaEncargado[] {
  const vigentes = pedidos
    .filter(({ status }) => status !== 'cancelado')
    .toSorted((uno, otro) => Date.parse(uno.created_at) - Date.parse(otro.created_at))
  return [...agrupar(vigentes, claveDeCuenta)]
    .map(([key, orders]) => {
      const [primero] = orders
      return {
        key,
        tableNumber: primero.table?.table_number ?? null,
        isTakeaway: primero.is_takeaway,
        orders,
        totalAmount: sumar(orders, ({ total, discount_amount }) => total - discount_amount),
        tipsAmount: sumar(orders, ({ tips }) => tips),
        isClosed: primero.status === 'pagado',
        paymentMethod: primero.payment_method,
        firstOrderDate: primero.created_at,
        lastOrderDate: (orders.at(-1) ?? primero).created_at,
      }
    })
    .toSorted((una, otra) => Date.parse(otra.lastOrderDate) - Date.parse(una.lastOrderDate))
}

export function sumar<Cosa>(cosas: readonly Cosa[], cuanto: (cosa: Cosa) => number): number {
  return cosas.reduce((suma, cosa) => suma + cuanto(cosa), 0)
}

export type Periodo = 'hoy' | 'semana'

/** By the device's calendar. The week is today and the seven days before it. */
export function rangoDe(
  periodo: Periodo,
  ahora = new Date(),
): { readonly desde: Date; readonly hasta: Date } {
  const dia = (atras: number) => new Date(ahora.getFullYear(), ahora.getMonth(), ahora.getDate() - atras)
  return { desde: dia(periodo === 'hoy' ? 0 : 7), hasta: new Date(dia(-1).getTime() - 1) }
}

export function esDeHoy(momento: string, ahora = new Date()): boolean {
  return new Date(momento).toDateString() === ahora.toDateString()
}
