/*
 * Shows the orders of one account with their lines, removed items, discount and delivery fee.
 * DetalleDeCuenta reads the detail and, separately, the fixed-price promotions; each order then
 * goes to DetallePedido, which groups its items under a promotion where emparejarPromocion finds
 * one. The promotions are an extra: the detail appears without waiting for them and is drawn again
 * once they arrive.
 */
import { useLectura } from '@/core/backend/useLectura.ts'
import { formatearCambio, formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { totalConEnvio } from '@/payments/totalConEnvio.ts'
import type { CuentaReporte } from '@/reports/ventas/CuentaReporte.ts'
import { emparejarPromocion } from '@/reports/ventas/emparejarPromocion.ts'
import { leerDetalleDeCuenta, type PedidoDetallado } from '@/reports/ventas/leerDetalleDeCuenta.ts'
import {
  leerPromocionesPrecioFijo,
  type PromocionesPrecioFijo,
} from '@/reports/ventas/promocionesPrecioFijo.ts'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

/**
 * Stands in until the promotions are read. Being one shared Map, it keeps the same identity from
 * one render to the next.
 */
const SIN_PROMOCIONES: PromocionesPrecioFijo = new Map()

/** What was ordered on an account, read when somebody opens it. */
export function DetalleDeCuenta({ orders }: Pick<CuentaReporte, 'orders'>) {
  // The failure is used just while there are no data, so an error never replaces a detail that can
  // be shown.
  const { datos, falla } = useLectura({
    // An open account goes on: with another total it has other lines.
    clave: ['reporte-cuenta', ...orders.map(({ id, total }) => `${id} ${total}`)],
    // Asks for the orders by id; the totals in the key serve to tell readings apart and are not
    // sent.
    leer: () => leerDetalleDeCuenta(orders.map(({ id }) => id)),
  })
  // A failure here is not reported. The default stays in use, and orders are matched against no
  // promotions.
  const { datos: promociones = SIN_PROMOCIONES } = useLectura({
    clave: ['promociones-precio-fijo'],
    leer: leerPromocionesPrecioFijo,
  })
  if (!datos) {
    return falla ? (
      <p role="alert" className="text-sm text-destructive">
        No se pudo leer el detalle. Se sigue intentando…
      </p>
    ) : (
      <Esqueleto className="h-28" />
    )
  }
  // Orders are numbered by their place in the answer, from 1, so "Pedido 2" is a position within
  // this account and not an id.
  return (
    <ul className="grid gap-3 @3xl:grid-cols-2">
      {datos.map((pedido, lugar) => (
        <DetallePedido key={pedido.id} pedido={pedido} lugar={lugar + 1} promociones={promociones} />
      ))}
    </ul>
  )
}

interface DetallePedidoProps {
  readonly pedido: PedidoDetallado
  readonly lugar: number
  readonly promociones: PromocionesPrecioFijo
}

function DetallePedido({ pedido, lugar, promociones }: DetallePedidoProps) {
  const { discount_amount, discount_reason, delivery_fee } = pedido
  // Without a match this is empty and the items are listed just as they were ordered. With one,
  // its combos, leftover and singles together take the place of order_items, so listing both would
  // show dishes twice.
  const promocion = emparejarPromocion(pedido, promociones)
  // Each combo is one line at the promotion's price with its two dishes named below without
  // prices. Removed items come from a list of their own and are struck through, price included.
  // The subtotal appears just with a discount and is the order's total before it. The last line
  // takes the discount from what totalConEnvio returns: where that is 340 and the discount 50, it
  // reads 290.
  return (
    <li className="grid content-start gap-2 rounded-lg border bg-card p-3 text-sm tabular-nums">
      <div className="flex flex-wrap justify-between gap-x-3">
        <span className="font-medium">Pedido {lugar}</span>
        <span className="text-muted-foreground">{formatearFecha(pedido.created_at, 'momento')}</span>
      </div>
      <ul className="grid gap-1">
        {promocion?.combos.map(([una, otra], combo) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: equal pairs have nothing else to tell them apart
          <li key={combo}>
            <Renglon importe={promocion.price}>Promoción {promocion.reason}</Renglon>
            <p className="pl-3 text-muted-foreground">• {una.name}</p>
            <p className="pl-3 text-muted-foreground">• {otra.name}</p>
          </li>
        ))}
        {promocion?.leftover.map(({ name, price }) => (
          <li key={name}>
            <Renglon importe={price}>1x {name}</Renglon>
          </li>
        ))}
        {(promocion?.singles ?? pedido.order_items).map(({ id, quantity, product_name, notes, subtotal }) => (
          <li key={id}>
            <Renglon importe={subtotal}>
              {quantity}x {product_name}
              {notes && <span className="text-muted-foreground"> ({notes})</span>}
            </Renglon>
          </li>
        ))}
        {pedido.voided_order_items.map(({ id, quantity, product_name, void_reason, subtotal }) => (
          <li key={id} className="flex justify-between gap-3 text-destructive">
            <span className="min-w-0">
              <s>
                {quantity}x {product_name}
              </s>{' '}
              <Insignia tono="peligro">ELIMINADO</Insignia>
              {void_reason && <em> ({void_reason})</em>}
            </span>
            <s>{formatearImporte(subtotal)}</s>
          </li>
        ))}
      </ul>
      <div className="border-t pt-2 text-right">
        {discount_amount > 0 && (
          <>
            <p className="text-muted-foreground">Subtotal: {formatearImporte(pedido.total)}</p>
            <p className="text-muted-foreground">
              Descuento{discount_reason && ` (${discount_reason})`}: {formatearCambio(-discount_amount)}
            </p>
          </>
        )}
        {delivery_fee > 0 && <p className="text-muted-foreground">Envío: {formatearImporte(delivery_fee)}</p>}
        <p className="font-medium">Total: {formatearImporte(totalConEnvio(pedido) - discount_amount)}</p>
      </div>
    </li>
  )
}

/**
 * One line of the bill. The text may shrink and wrap, so a long dish name doesn't push the amount
 * out of the card.
 */
function Renglon({ importe, children }: { readonly importe: number; readonly children: React.ReactNode }) {
  return (
    <span className="flex justify-between gap-3">
      <span className="min-w-0">{children}</span>
      <span>{formatearImporte(importe)}</span>
    </span>
  )
}
