import { etiquetasMetodoPago } from '@/payments/etiquetasMetodoPago.ts'
import type { CuentaReporte } from '@/reports/ventas/CuentaReporte.ts'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

export type FiltroMetodo =
  'todos' | 'efectivo' | 'tarjeta' | 'tarjeta_web' | 'transferencia' | 'app' | 'mixto' | 'abiertos'
export type FiltroOrigen = 'todos' | 'local' | 'web'

export const filtrosMetodo: readonly OpcionDeSelector<FiltroMetodo>[] = [
  { valor: 'todos', etiqueta: 'Todos los métodos' },
  { valor: 'efectivo', etiqueta: 'Efectivo' },
  { valor: 'tarjeta', etiqueta: 'Tarjeta Local' },
  { valor: 'tarjeta_web', etiqueta: 'Tarjeta Web' },
  { valor: 'transferencia', etiqueta: 'Transferencia' },
  { valor: 'app', etiqueta: 'App' },
  { valor: 'mixto', etiqueta: 'Pago dividido' },
  { valor: 'abiertos', etiqueta: 'Cuentas Abiertas' },
]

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
  if (metodo === 'todos' && origen === 'todos') return cuentas
  return cuentas.filter((cuenta) => pagadaCon(cuenta, metodo) && vinoDe(cuenta, origen))
}

function pagadaCon({ isClosed, paymentMethod, partes }: CuentaReporte, metodo: FiltroMetodo): boolean {
  if (metodo === 'todos') return true
  if (metodo === 'abiertos') return !isClosed
  return paymentMethod === metodo || partes.some((parte) => parte.metodo === metodo)
}

const vinoDe = ({ source }: CuentaReporte, origen: FiltroOrigen) =>
  origen === 'todos' || (source === 'web') === (origen === 'web')

/** What the list says of the filter that holds. */
export function nombreDeFiltro(metodo: FiltroMetodo): string {
  return metodo === 'abiertos' ? 'Cuentas Abiertas' : (etiquetasMetodoPago[metodo] ?? metodo)
}
