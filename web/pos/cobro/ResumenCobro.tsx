import { Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import type { ImportesCobro } from '@/pos/cobro/importesCobro.ts'
import type { CuentaAbierta, RenglonPedido } from '@/pos/cuentas/CuentaAbierta.ts'
import type { RenglonAnulado } from '@/pos/cuentas/leerAnulados.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { variosRef } from '@/ui/variosRef.ts'

/** Five dishes fit to the pixel: without the faded edge they would pass for the whole account. */
const prepararLista = variosRef(mostrarQueSigue, unaParada)

interface ResumenCobroProps {
  readonly cuenta: CuentaAbierta
  readonly anulados: readonly RenglonAnulado[]
  readonly importes: ImportesCobro
  readonly onAnular: (renglon: RenglonPedido) => void
  /** What can be done with the order as a whole. */
  readonly children?: ReactNode
}

/** What was ordered, what was taken off, and what it all comes to. */
export function ResumenCobro({ cuenta, anulados, importes, onAnular, children }: ResumenCobroProps) {
  const { descuento, club, propina, total, porPagar } = importes
  return (
    <section aria-label="Resumen de Orden" className="grid gap-3">
      <div className="flex flex-wrap items-center justify-between gap-2 md:min-h-11">
        <h3 className="font-semibold">Resumen de Orden</h3>
        {children}
      </div>
      <ul ref={prepararLista} className="grid max-h-72 overflow-y-auto rounded-xl border">
        {cuenta.orders
          .flatMap(({ order_items }) => order_items)
          .map((renglon) => (
            <li
              key={renglon.id}
              className="flex items-center gap-2 border-b py-0.5 pr-1 pl-3 text-sm last:border-b-0"
            >
              <span className="min-w-0 flex-1 py-1.5">
                {renglon.quantity}x {renglon.product_name}
              </span>
              <span className="tabular-nums">
                {formatearImporte(renglon.quantity * Number(renglon.unit_price))}
              </span>
              <BotonIcono
                icono={Trash2}
                etiqueta={`Eliminar ${renglon.product_name}`}
                className="text-muted-foreground focus-visible:-outline-offset-2"
                onClick={() => onAnular(renglon)}
              />
            </li>
          ))}
        {anulados.map(({ id, product_name, quantity, subtotal }) => (
          <li
            key={id}
            className="flex min-h-10 items-center gap-2 border-b px-3 py-1.5 text-sm last:border-b-0"
          >
            <del className="min-w-0 flex-1 text-muted-foreground">
              <span className="sr-only">Eliminado: </span>
              {quantity}x {product_name}
            </del>
            <del className="text-muted-foreground tabular-nums">{formatearImporte(Number(subtotal))}</del>
          </li>
        ))}
      </ul>
      <Importes className="gap-1">
        <Importe
          nombre="Subtotal productos:"
          monto={formatearImporte(cuenta.totalAmount - cuenta.deliveryFeeTotal)}
        />
        {cuenta.deliveryFeeTotal > 0 && (
          <Importe nombre="Cargo envío:" monto={formatearImporte(cuenta.deliveryFeeTotal)} />
        )}
        {descuento > 0 && <Importe nombre="Descuento:" monto={formatearImporte(-descuento)} />}
        {club > 0 && (
          <Importe
            nombre={`Saldo ${nombreClubLealtad()}${cuenta.clubPrevio > 0 ? ' (en línea)' : ''}:`}
            monto={formatearImporte(-club)}
          />
        )}
        {propina > 0 && <Importe nombre="Propina:" monto={`+${formatearImporte(propina)}`} />}
        {porPagar !== total && <Importe nombre="Ya pagado:" monto={formatearImporte(porPagar - total)} />}
        <Importe
          nombre={porPagar < 0 ? 'Por devolver:' : cuenta.paidOnline ? 'Total:' : 'Total a Cobrar:'}
          monto={formatearImporte(Math.abs(porPagar))}
          destacado
          className="text-lg"
        />
      </Importes>
    </section>
  )
}
