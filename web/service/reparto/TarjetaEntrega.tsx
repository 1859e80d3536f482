/*
 * Draws one delivery as a single large button that opens it. The order goes through cobroEnPuerta
 * for the amount and its label, and FormaDePago puts the same order through it again, so the hint
 * below agrees with the sum above: once paid, the label turns to "Ya pagado:" and the hint is
 * gone. Missing names and addresses get a text of their own.
 */
import { ChevronRight, MapPin } from 'lucide-react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { useNombreDeSucursal } from '@/core/sucursal/useNombreDeSucursal.ts'
import { cobroEnPuerta, type EntregaMostrada, numeroYSucursal } from '@/service/reparto/Entrega.ts'
import { EstadoDeEntrega } from '@/service/reparto/EstadoDeEntrega.tsx'
import { FormaDePago } from '@/service/reparto/FormaDePago.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TarjetaEntregaProps {
  readonly entrega: EntregaMostrada
  readonly onAbrir: () => void
}

export function TarjetaEntrega({ entrega, onAbrir }: TarjetaEntregaProps) {
  const { order } = entrega
  // `monto` is not always the order's total. If the till has closed an order of 180 that was paid
  // with 100 by transfer and 80 in cash, the card asks for 80; had the 80 gone on a card, it would
  // show 180 as paid.
  const { pagado, monto } = cobroEnPuerta(order)
  const sucursal = useNombreDeSucursal()(entrega.branch_id)
  return (
    <button
      type="button"
      onClick={onAbrir}
      className={unirClases(
        'grid w-full gap-3 rounded-xl border bg-card p-4 text-left active:bg-accent',
        entrega.status === 'en_route' && 'border-2 border-enfasis',
      )}
    >
      <span className="flex items-center justify-between gap-3">
        <EstadoDeEntrega entrega={entrega} />
        <span className="min-w-0 text-right text-sm text-muted-foreground tabular-nums">
          {numeroYSucursal(order.order_number, sucursal)}
        </span>
      </span>
      <span className="grid gap-1">
        <span className="text-lg/snug font-semibold">{order.customer_name || 'Cliente'}</span>
        <span className="flex gap-1.5 text-muted-foreground">
          <MapPin aria-hidden className="mt-1 size-4 shrink-0" />
          <span className="line-clamp-2">{order.customer_address || 'Sin dirección'}</span>
        </span>
      </span>
      <span className="flex items-baseline justify-between gap-3 border-t pt-3">
        <span className={pagado ? 'text-success' : 'text-muted-foreground'}>
          {pagado ? 'Ya pagado:' : 'Cobrar:'}
        </span>
        <span className="flex items-center gap-1 font-display text-xl font-semibold tabular-nums">
          {formatearImporte(monto)}
          <ChevronRight aria-hidden className="size-5 text-muted-foreground" />
        </span>
      </span>
      <FormaDePago order={order} />
    </button>
  )
}
