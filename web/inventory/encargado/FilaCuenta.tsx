import { Banknote, CreditCard, Trash2 } from 'lucide-react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { type CuentaEncargado, esDeHoy, type PedidoEncargado } from '@/inventory/encargado/CuentaEncargado.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { FilaDesplegable } from '@/ui/FilaDesplegable.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Celda } from '@/ui/Tabla.tsx'

interface FilaCuentaProps {
  readonly cuenta: CuentaEncargado
  readonly desplegada: boolean
  readonly onDesplegar: () => void
  readonly onEliminar: () => void
}

/** An account and, opened, what was ordered on it. */
export function FilaCuenta({ cuenta, desplegada, onDesplegar, onEliminar }: FilaCuentaProps) {
  const { orders, isClosed, totalAmount, tipsAmount } = cuenta
  const nombre = nombreDe(cuenta)
  const estado = <Insignia tono={isClosed ? 'exito' : 'alerta'}>{isClosed ? 'Cerrado' : 'Abierto'}</Insignia>
  return (
    <FilaDesplegable
      nombre={nombre}
      desplegada={desplegada}
      onDesplegar={onDesplegar}
      columnas={7}
      detalle={
        <ul className="grid gap-3 @3xl:grid-cols-2">
          {orders.map((pedido, i) => (
            <DetallePedido key={pedido.id} pedido={pedido} lugar={i + 1} />
          ))}
        </ul>
      }
    >
      <Celda className="pl-1 font-medium sm:pl-2">
        {nombre}
        <span className="mt-1 block @md:hidden">{estado}</span>
      </Celda>
      <Celda className="text-right @max-2xl:hidden">{orders.length}</Celda>
      <Celda className="@max-md:hidden">{estado}</Celda>
      <Celda className="@max-2xl:hidden">
        <Pago metodo={cuenta.paymentMethod} />
      </Celda>
      <Celda className="text-right font-semibold whitespace-nowrap">
        {formatearImporte(totalAmount)}
        {tipsAmount > 0 && (
          <span className="block text-xs font-normal text-muted-foreground">
            + {formatearImporte(tipsAmount)} propina
          </span>
        )}
      </Celda>
      <Celda className="px-0 py-1 sm:pr-2 sm:pl-0">
        {esDeHoy(cuenta.firstOrderDate) && (
          <BotonIcono
            icono={Trash2}
            etiqueta={`Eliminar la cuenta de ${nombre}`}
            onClick={(evento) => {
              evento.stopPropagation()
              onEliminar()
            }}
            className="text-destructive"
          />
        )}
      </Celda>
    </FilaDesplegable>
  )
}

function nombreDe({ isTakeaway, tableNumber }: CuentaEncargado): string {
  return isTakeaway ? 'Para Llevar' : `Mesa ${tableNumber ?? '-'}`
}

function Pago({ metodo }: { readonly metodo: string | null }) {
  if (!metodo) return '-'
  const Icono = metodo === 'efectivo' ? Banknote : CreditCard
  return (
    <span className="inline-flex items-center gap-1.5">
      <Icono aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      <span className="first-letter:uppercase">
        {metodo === 'mixto' ? 'Pago dividido' : metodo.replace('_', ' ')}
      </span>
    </span>
  )
}

interface DetallePedidoProps {
  readonly pedido: PedidoEncargado
  readonly lugar: number
}

function DetallePedido({ pedido: { created_at, items, total }, lugar }: DetallePedidoProps) {
  return (
    <li className="grid content-start gap-2 rounded-lg border bg-card p-3 text-sm">
      <div className="flex flex-wrap justify-between gap-x-3">
        <span className="font-medium">Pedido {lugar}</span>
        <span className="text-muted-foreground">
          {formatearFecha(created_at, { dateStyle: 'medium', timeStyle: 'short', timeZone: undefined })}
        </span>
      </div>
      <ul className="grid gap-1">
        {items.map(({ id, quantity, product_name, notes, subtotal }) => (
          <li key={id} className="flex justify-between gap-3">
            <span className="min-w-0">
              {quantity}x {product_name}
              {notes && <span className="text-muted-foreground"> ({notes})</span>}
            </span>
            <span>{formatearImporte(subtotal)}</span>
          </li>
        ))}
      </ul>
      <p className="border-t pt-2 text-right font-medium">Total: {formatearImporte(total)}</p>
    </li>
  )
}
