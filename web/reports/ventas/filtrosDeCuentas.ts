import { etiquetasMetodoPago } from '@/payments/etiquetasMetodoPago.ts'
import type { MetodoCobro, MetodoDeVenta } from '@/payments/MetodoPago.ts'
import type { CuentaReporte } from '@/reports/ventas/CuentaReporte.ts'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

export type FiltroMetodo = 'todos' | MetodoDeVenta | MetodoCobro | 'abiertos'
export type FiltroOrigen = 'todos' | 'local' | 'web'

/**
 * The `Record` type demands a name for each filter, so a new method fails to compile until it has
 * one. The order written here is the order of the options.
 */
const NOMBRES: Record<FiltroMetodo, string> = {
  todos: 'Todos los métodos',
  efectivo: 'Efectivo',
  tarjeta: 'Tarjeta Local',
  tarjeta_web: 'Tarjeta Web',
  transferencia: 'Transferencia',
  app: 'App',
  mixto: 'Pago dividido',
  abiertos: 'Cuentas Abiertas',
}
/**
 * `Object.entries` gives its keys as plain strings, hence the cast back to the filter type.
 */
export const filtrosMetodo: readonly OpcionDeSelector<FiltroMetodo>[] = Object.entries(NOMBRES).map(
  ([valor, etiqueta]) => ({ valor: valor as FiltroMetodo, etiqueta }),
)

export const filtrosOrigen: readonly OpcionDeSelector<FiltroOrigen>[] = [
  { valor: 'todos', etiqueta: 'Todos los orígenes' },
  { valor: 'local', etiqueta: 'Local' },
  { valor: 'web', etiqueta: 'Web' },
]

export function filtrarCuentas(
  cuentas: readonly CuentaReporte[],
  metodo: FiltroMetodo,
  origen: FiltroOrigen,
): readonly CuentaReporte[] {
  // Returns the very same array, sparing a copy when nothing is filtered.
  if (metodo === 'todos' && origen === 'todos') return cuentas
  return cuentas.filter((cuenta) => pagadaCon(cuenta, metodo) && vinoDe(cuenta, origen))
}

/**
 * A divided account matches by its parts too: one of `mixto` with parts in `efectivo` and
 * `tarjeta` is found under all three filters.
 */
function pagadaCon({ isClosed, paymentMethod, partes }: CuentaReporte, metodo: FiltroMetodo): boolean {
  if (metodo === 'todos') return true
  if (metodo === 'abiertos') return !isClosed
  return paymentMethod === metodo || partes.some((parte) => parte.metodo === metodo)
}

/**
 * Whatever did not come from `web` counts as local, including an account with no source.
 */
const vinoDe = ({ source }: CuentaReporte, origen: FiltroOrigen) =>
  origen === 'todos' || (source === 'web') === (origen === 'web')

/** What the list says of the filter that holds. */
export function nombreDeFiltro(metodo: FiltroMetodo): string {
  // `abiertos` is a state and not a payment method, so it is named here instead of being looked up
  // among the labels.
  return metodo === 'abiertos' ? 'Cuentas Abiertas' : (etiquetasMetodoPago[metodo] ?? metodo)
}
