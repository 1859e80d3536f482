/*
 * Adapts an account of the sales report to the account row used in inventory. It works out the
 * name, the type cell, the payment and the detail, and hands them over as finished elements, so
 * the shared row needs to know nothing of the report's own rules. Opening, closing and deleting
 * pass straight through from the caller.
 */
import { MapPin } from 'lucide-react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { nombreDeCuenta } from '@/core/pedidos/tiposDePedido.ts'
import { FilaCuenta } from '@/inventory/cuentas/FilaCuenta.tsx'
import { PagoDeCuenta } from '@/inventory/cuentas/PagoDeCuenta.tsx'
import { etiquetasMetodoPago } from '@/payments/etiquetasMetodoPago.ts'
import type { CuentaReporte } from '@/reports/ventas/CuentaReporte.ts'
import { DetalleDeCuenta } from '@/reports/ventas/DetalleDeCuenta.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface FilaDelReporteProps {
  readonly cuenta: CuentaReporte
  readonly desplegada: boolean
  readonly onDesplegar: () => void
  readonly onVerEntrega: (pedido: string) => void
  /** Left out for those who may not delete sales. */
  readonly onEliminar?: (() => void) | undefined
}

/**
 * `onVerEntrega` is taken out because Tipo alone uses it. The rest, `desplegada`, `onDesplegar`
 * and `onEliminar`, is spread onto the row, so a property added to the props reaches it without
 * further change.
 */
export function FilaDelReporte({ cuenta, onVerEntrega, ...fila }: FilaDelReporteProps) {
  return (
    <FilaCuenta
      cuenta={cuenta}
      nombre={nombreDeCuenta(cuenta)}
      tipo={<Tipo cuenta={cuenta} onVerEntrega={onVerEntrega} />}
      pago={<Pago cuenta={cuenta} />}
      detalle={<DetalleDeCuenta orders={cuenta.orders} />}
      {...fila}
    />
  )
}

function Tipo({ cuenta, onVerEntrega }: Pick<FilaDelReporteProps, 'cuenta' | 'onVerEntrega'>) {
  const { isTakeaway, orderType, orders } = cuenta
  const nombre = nombreDeCuenta(cuenta)
  // Tables, and takeaway accounts of type `dine_in`, show plain text. This test must come first,
  // since what passes both returns gets the delivery badge and its map button.
  if (!isTakeaway || orderType === 'dine_in') return <span className="font-medium">{nombre}</span>
  if (orderType === 'pickup') return <Insignia>{nombre}</Insignia>
  return (
    <>
      <Insignia tono="info">{nombre}</Insignia>
      <BotonIcono
        icono={MapPin}
        etiqueta="Ver cliente y dirección de entrega"
        onClick={(evento) => {
          // Keeps the click from bubbling up to the row around the button.
          evento.stopPropagation()
          onVerEntrega(orders[0].id)
        }}
        className="-my-2.5"
      />
    </>
  )
}

/**
 * Falls back to the raw key where a method has no label.
 */
const etiquetaDe = (metodo: string) => etiquetasMetodoPago[metodo] ?? metodo

/**
 * An account without a method shows a dash. Only `mixto` lists its parts beneath, and then only if
 * there are some.
 */
function Pago({ cuenta: { paymentMethod, partes } }: { readonly cuenta: CuentaReporte }) {
  if (!paymentMethod) return '-'
  return (
    <>
      <PagoDeCuenta metodo={paymentMethod} etiqueta={etiquetaDe(paymentMethod)} />
      {paymentMethod === 'mixto' && partes.length > 0 && (
        <span className="block text-xs text-muted-foreground">
          {partes
            .map(({ metodo, cobrado }) => `${etiquetaDe(metodo)} ${formatearMoneda(cobrado)}`)
            .join(' + ')}
        </span>
      )}
    </>
  )
}
