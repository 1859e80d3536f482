/*
 * Renders one account of a sales table as a row that can be opened, with payment and ordered items
 * in its detail. The name from nombreDe serves the row, its type cell and the delete button's
 * label alike. Whether the row is open and what a click does are decided by the caller; nothing is
 * held in state here. State and payment each have two places in the markup, and container-width
 * classes hide one of them, so a narrow table loses columns but not their content.
 */
import { Banknote, CreditCard, MapPin, Trash2 } from 'lucide-react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { etiquetasMetodoPago } from '@/payments/etiquetasMetodoPago.ts'
import type { CuentaReporte } from '@/reports/ventas/CuentaReporte.ts'
import { DetalleDeCuenta } from '@/reports/ventas/DetalleDeCuenta.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { FilaDesplegable } from '@/ui/FilaDesplegable.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Celda } from '@/ui/Tabla.tsx'

interface FilaCuentaProps {
  readonly cuenta: CuentaReporte
  readonly desplegada: boolean
  readonly onDesplegar: () => void
  /**
   * Takes the id of an order, not of the account.
   */
  readonly onVerEntrega: (pedido: string) => void
  /** Left out for those who may not delete sales. */
  readonly onEliminar?: (() => void) | undefined
}

/** An account and, opened, what was ordered on it. */
export function FilaCuenta({ cuenta, desplegada, onDesplegar, onVerEntrega, onEliminar }: FilaCuentaProps) {
  const { orders, isClosed, totalAmount, tipsAmount } = cuenta
  const nombre = nombreDe(cuenta)
  const estado = <Insignia tono={isClosed ? 'exito' : 'alerta'}>{isClosed ? 'Cerrado' : 'Abierto'}</Insignia>
  // The cells below number five, or six with the delete cell, and `columnas` is one more in both
  // cases: 6 or 7. Adding or removing a cell means changing both numbers.
  return (
    <FilaDesplegable
      nombre={nombre}
      desplegada={desplegada}
      onDesplegar={onDesplegar}
      columnas={onEliminar ? 7 : 6}
      detalle={
        <>
          <div className="mb-3 text-sm @2xl:hidden">
            <Pago cuenta={cuenta} />
          </div>
          <DetalleDeCuenta orders={orders} />
        </>
      }
    >
      <Celda className="pl-1 sm:pl-2">
        <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <Tipo cuenta={cuenta} onVerEntrega={onVerEntrega} />
          <span className="@md:hidden">{estado}</span>
        </span>
      </Celda>
      <Celda className="whitespace-nowrap @max-2xl:hidden">
        {orders.length} {orders.length === 1 ? 'pedido' : 'pedidos'}
      </Celda>
      <Celda className="@max-md:hidden">{estado}</Celda>
      <Celda className="@max-2xl:hidden">
        <Pago cuenta={cuenta} />
      </Celda>
      <Celda className="pl-0 text-right font-semibold whitespace-nowrap @max-md:pr-1">
        {formatearMoneda(totalAmount)}
        {tipsAmount > 0 && (
          <span className="block text-xs font-normal text-muted-foreground">
            + {formatearMoneda(tipsAmount)} propina
          </span>
        )}
      </Celda>
      {onEliminar && (
        <Celda className="px-0 py-1 sm:pr-2 sm:pl-0">
          <BotonIcono
            icono={Trash2}
            etiqueta={`Eliminar la cuenta de ${nombre}`}
            onClick={(evento) => {
              // The button sits inside the row, so without this the click would bubble up to it as
              // well.
              evento.stopPropagation()
              onEliminar()
            }}
            className="text-destructive"
          />
        </Celda>
      )}
    </FilaDesplegable>
  )
}

/**
 * A table without a number reads "Mesa -", while table 0 keeps its number because `??` replaces
 * null and undefined alone. A takeaway account that is neither delivery nor pickup becomes "Para
 * Llevar".
 */
function nombreDe({ isTakeaway, orderType, tableNumber }: CuentaReporte): string {
  if (!isTakeaway) return `Mesa ${tableNumber ?? '-'}`
  if (orderType === 'delivery') return 'Delivery'
  return orderType === 'pickup' ? 'Pick up' : 'Para Llevar'
}

/**
 * Takeaway accounts get their name as a badge, except those of type `dine_in`, which show plain
 * text as tables do. The "Web" badge gives way to "Call Center" where both would apply.
 */
function Tipo({ cuenta, onVerEntrega }: Pick<FilaCuentaProps, 'cuenta' | 'onVerEntrega'>) {
  const { isTakeaway, orderType, orderNumber, isCallCenter, source, orders } = cuenta
  const nombre = nombreDe(cuenta)
  const entrega = isTakeaway && orderType === 'delivery'
  return (
    <>
      {isTakeaway && orderType !== 'dine_in' ? (
        <Insignia tono={entrega ? 'info' : 'neutro'}>{nombre}</Insignia>
      ) : (
        <span className="font-medium">{nombre}</span>
      )}
      {entrega && (
        <BotonIcono
          icono={MapPin}
          etiqueta="Ver cliente y dirección de entrega"
          onClick={(evento) => {
            evento.stopPropagation()
            // The first order stands for the whole account; without any order the click does
            // nothing.
            if (orders[0]) onVerEntrega(orders[0].id)
          }}
          className="-my-2.5"
        />
      )}
      {orderNumber && <Insignia className="block truncate @max-md:max-w-24">#{orderNumber}</Insignia>}
      {isCallCenter && <Insignia>Call Center</Insignia>}
      {source === 'web' && !isCallCenter && <Insignia>Web</Insignia>}
    </>
  )
}

/**
 * A method without a label is shown by its raw key rather than left blank.
 */
const etiquetaDe = (metodo: string) => etiquetasMetodoPago[metodo] ?? metodo

/**
 * For `mixto` the parts follow on a second line, label and amount joined by " + "; with no parts
 * recorded that line is left out.
 */
function Pago({ cuenta: { paymentMethod, partes } }: { readonly cuenta: CuentaReporte }) {
  if (!paymentMethod) return '-'
  // Cash has its own icon; all other methods, `mixto` included, share the card.
  const Icono = paymentMethod === 'efectivo' ? Banknote : CreditCard
  return (
    <>
      <span className="inline-flex items-center gap-1.5">
        <Icono aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        {etiquetaDe(paymentMethod)}
      </span>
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
