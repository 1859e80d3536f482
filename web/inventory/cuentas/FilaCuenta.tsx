import { Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { type CuentaVendida, senasDeCuenta } from '@/inventory/cuentas/CuentaVendida.ts'
import { Button } from '@/ui/Button.tsx'
import { FilaDesplegable } from '@/ui/FilaDesplegable.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Celda, CeldaTitulo } from '@/ui/Tabla.tsx'

interface FilaCuentaProps {
  readonly cuenta: CuentaVendida
  /** "Mesa 4", "Para Llevar" */
  readonly nombre: string
  /** In place of the plain name. */
  readonly tipo?: ReactNode
  readonly pago: ReactNode
  readonly desplegada: boolean
  readonly onDesplegar: () => void
  /** What was ordered. */
  readonly detalle: ReactNode
  /** Left out where the account may not be deleted. */
  readonly onEliminar?: (() => void) | undefined
}

/** An account and, opened, what was ordered on it. Only there it can be deleted: nobody means to while reading a list. */
export function FilaCuenta({
  cuenta,
  nombre,
  tipo = <span className="font-medium">{nombre}</span>,
  pago,
  desplegada,
  onDesplegar,
  detalle,
  onEliminar,
}: FilaCuentaProps) {
  const { orders, isClosed, totalAmount, tipsAmount, orderNumber, isCallCenter, source } = cuenta
  const estado = <Insignia tono={isClosed ? 'exito' : 'alerta'}>{isClosed ? 'Cerrado' : 'Abierto'}</Insignia>
  return (
    <FilaDesplegable
      nombre={orderNumber ? `${nombre} #${orderNumber}` : nombre}
      desplegada={desplegada}
      onDesplegar={onDesplegar}
      columnas={6}
      detalle={
        <>
          {cuenta.paymentMethod && <div className="mb-3 text-sm @2xl:hidden">{pago}</div>}
          {detalle}
          {onEliminar && (
            <Button variant="ghost" onClick={onEliminar} className="mt-2 ml-auto flex text-destructive">
              <Trash2 aria-hidden />
              Eliminar la cuenta
            </Button>
          )}
        </>
      }
    >
      <Celda className="pl-1 sm:pl-2">
        <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
          {tipo}
          {orderNumber && (
            <span className="truncate text-muted-foreground @max-md:max-w-24">#{orderNumber}</span>
          )}
          {isCallCenter && <Insignia>Call Center</Insignia>}
          {source === 'web' && !isCallCenter && <Insignia>Web</Insignia>}
        </span>
        <span className="mt-0.5 block text-xs text-muted-foreground">{senasDeCuenta(cuenta)}</span>
      </Celda>
      <Celda className="whitespace-nowrap text-muted-foreground @max-2xl:hidden">
        {cuantos(orders.length, 'pedido')}
      </Celda>
      <Celda className="@max-md:hidden">{estado}</Celda>
      <Celda className="@max-2xl:hidden">{pago}</Celda>
      <Celda className="pl-0 text-right font-semibold whitespace-nowrap @max-md:w-0 @max-md:pr-3">
        {formatearMoneda(totalAmount)}
        {tipsAmount > 0 && (
          <span className="block text-xs font-normal text-muted-foreground">
            + {formatearMoneda(tipsAmount)} propina
          </span>
        )}
        <span className="mt-0.5 block @md:hidden">{estado}</span>
      </Celda>
    </FilaDesplegable>
  )
}

export function TitulosDeCuentas({ pago }: { readonly pago: string }) {
  return (
    <thead>
      <tr>
        <CeldaTitulo className="w-0">
          <span className="sr-only">Detalle</span>
        </CeldaTitulo>
        <CeldaTitulo className="pl-1 sm:pl-2">Mesa / Tipo</CeldaTitulo>
        <CeldaTitulo className="@max-2xl:hidden">Pedidos</CeldaTitulo>
        <CeldaTitulo className="@max-md:hidden">Estado</CeldaTitulo>
        <CeldaTitulo className="@max-2xl:hidden">{pago}</CeldaTitulo>
        <CeldaTitulo className="text-right">Total</CeldaTitulo>
      </tr>
    </thead>
  )
}
