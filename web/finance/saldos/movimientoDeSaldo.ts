import type { Cuenta, TipoMovimiento } from '@/finance/saldos/SaldosCuentas.ts'

/** In the order in which they are offered. */
export const movimientos: readonly { readonly valor: TipoMovimiento; readonly etiqueta: string }[] = [
  { valor: 'deposito', etiqueta: 'Depósito de efectivo a la cuenta' },
  { valor: 'retiro', etiqueta: 'Retiro de la cuenta a efectivo' },
  { valor: 'propinas', etiqueta: 'Pago de propinas' },
  { valor: 'socio', etiqueta: 'Retiro de socio' },
  { valor: 'aportacion', etiqueta: 'Aportación' },
  { valor: 'otro', etiqueta: 'Otro movimiento' },
]

export const nombresDeMovimiento: Readonly<Record<TipoMovimiento, string>> = {
  deposito: 'Depósito',
  retiro: 'Retiro a efectivo',
  propinas: 'Pago de propinas',
  socio: 'Retiro de socio',
  aportacion: 'Aportación',
  otro: 'Otro',
  conteo: 'Saldo real',
}

/** Both accounts change, so nobody chooses one. */
export const esTraspaso = (tipo: TipoMovimiento): boolean => tipo === 'deposito' || tipo === 'retiro'

/** A real count may find nothing; nobody moves nothing. */
export const sePuedeGuardar = (tipo: TipoMovimiento, monto: number): boolean =>
  Number.isFinite(monto) && (tipo === 'conteo' ? monto >= 0 : monto > 0)

interface MovimientoEscrito {
  readonly tipo: TipoMovimiento
  readonly cuenta: Cuenta
  readonly monto: number
  /** Only "otro" may go either way. */
  readonly sale: boolean
}

/** Whether cash leaves the branch's own: it may have been withdrawn at a till before. */
export const sacaEfectivo = (movimiento: Omit<MovimientoEscrito, 'monto'>): boolean =>
  ladosDelMovimiento({ ...movimiento, monto: 1 }).some(
    ({ cuenta, monto }) => cuenta === 'efectivo' && monto < 0,
  )

/** What each account gets or gives, in the order in which it happens. */
export function ladosDelMovimiento({ tipo, cuenta, monto, sale }: MovimientoEscrito) {
  const lado = (de: Cuenta, suyo: number) => ({ cuenta: de, monto: suyo })
  switch (tipo) {
    case 'deposito':
      return [lado('efectivo', -monto), lado('banco', monto)]
    case 'retiro':
      return [lado('banco', -monto), lado('efectivo', monto)]
    case 'propinas':
    case 'socio':
      return [lado(cuenta, -monto)]
    case 'aportacion':
    case 'conteo':
      return [lado(cuenta, monto)]
    case 'otro':
      return [lado(cuenta, sale ? -monto : monto)]
  }
}
