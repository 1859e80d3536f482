/*
 * Sorts a list of customers by one of a fixed set of orders. A table pairs each order's label with
 * its comparator, the type of permitted keys is derived from that table, and the sorting function
 * looks the comparator up by key.
 */
import type { Cliente } from '@/ordering/clientes/Cliente.ts'

const porNombre = new Intl.Collator('es').compare
/** The backend writes all moments alike, so they compare as texts; as dates, a large book would take a second. */
const porAntiguedad = (a: Cliente, b: Cliente) =>
  Number(a.created_at > b.created_at) - Number(a.created_at < b.created_at)

export const ORDENES = {
  recent: { etiqueta: 'Más recientes', comparar: (a, b) => porAntiguedad(b, a) },
  oldest: { etiqueta: 'Más antiguos', comparar: porAntiguedad },
  alphabetical: { etiqueta: 'A - Z', comparar: (a, b) => porNombre(a.name, b.name) },
  'alphabetical-desc': { etiqueta: 'Z - A', comparar: (a, b) => porNombre(b.name, a.name) },
  'most-orders': { etiqueta: 'Más pedidos', comparar: (a, b) => b.stats.totalOrders - a.stats.totalOrders },
  'least-orders': {
    etiqueta: 'Menos pedidos',
    comparar: (a, b) => a.stats.totalOrders - b.stats.totalOrders,
  },
  'most-spent': { etiqueta: 'Mayor gasto', comparar: (a, b) => b.stats.totalSpent - a.stats.totalSpent },
} as const satisfies Record<
  string,
  { readonly etiqueta: string; readonly comparar: (a: Cliente, b: Cliente) => number }
>
export type OrdenDeClientes = keyof typeof ORDENES

export function ordenarClientes(clientes: readonly Cliente[], orden: OrdenDeClientes): readonly Cliente[] {
  // toSorted works on a copy, so the caller's array keeps its order. It is also stable: customers
  // with equal totals stay in the order they came in.
  return clientes.toSorted(ORDENES[orden].comparar)
}
