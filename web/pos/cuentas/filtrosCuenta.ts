import { PARA_LLEVAR, tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

type Clase = Pick<CuentaAbierta, 'tableId' | 'isTakeaway' | 'orderType' | 'source'>

export type FiltroCuenta = 'all' | 'tables' | 'takeaway' | 'delivery' | 'web'

/** The kinds by which a cashier looks for an account. One may be of two: a delivery ordered on the site. */
export const filtrosCuenta: readonly {
  readonly valor: FiltroCuenta
  readonly etiqueta: string
  readonly incluye: (cuenta: Clase) => boolean
}[] = [
  { valor: 'all', etiqueta: 'Todos', incluye: () => true },
  { valor: 'tables', etiqueta: 'Mesas', incluye: esDeMesa },
  {
    valor: 'takeaway',
    etiqueta: PARA_LLEVAR,
    incluye: ({ isTakeaway, orderType, source }) =>
      isTakeaway && orderType !== 'delivery' && source !== 'web',
  },
  {
    valor: 'delivery',
    etiqueta: tiposDePedido.delivery,
    incluye: ({ orderType }) => orderType === 'delivery',
  },
  { valor: 'web', etiqueta: 'Web', incluye: ({ source }) => source === 'web' },
]

export function esDeMesa({ isTakeaway, tableId }: Clase): boolean {
  return !isTakeaway && tableId !== null
}

/** Where an account came from and how it leaves; one that is eaten at its table needs no telling. */
export function clasesDeCuenta(
  cuenta: Clase & Pick<CuentaAbierta, 'isCallCenter' | 'paidOnline'>,
): readonly string[] {
  const { paidOnline, isCallCenter, orderType, source, isTakeaway } = cuenta
  const manera =
    orderType === 'delivery'
      ? tiposDePedido.delivery
      : !isCallCenter && (source === 'web' ? 'Web' : isTakeaway && PARA_LLEVAR)
  return [paidOnline && 'Pagado en línea', isCallCenter && 'Call Center', manera].filter(
    (clase) => clase !== false,
  )
}
