import { MapPin, Navigation, Phone } from 'lucide-react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { enlaceDeLlamada, formatearTelefono } from '@/core/texto/telefono.ts'
import { destinoEntrega } from '@/service/reparto/destinoEntrega.ts'
import { cobroEnPuerta, type EntregaMostrada } from '@/service/reparto/Entrega.ts'
import { FormaDePago } from '@/service/reparto/FormaDePago.tsx'
import { urlBusquedaMapa, urlComoLlegar } from '@/site/mapas.ts'
import { Button } from '@/ui/Button.tsx'
import { estilosBoton } from '@/ui/estilosBoton.ts'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

interface DetalleEntregaProps {
  readonly entrega: EntregaMostrada
  readonly onIniciar: () => void
  readonly onCompletar: () => void
}

/** One delivery: where to, what, how much. What the thumb does stands where the thumb is. */
export function DetalleEntrega({ entrega, onIniciar, onCompletar }: DetalleEntregaProps) {
  const { order, started_at } = entrega
  const { pagado, monto } = cobroEnPuerta(order)
  const destino = destinoEntrega(order)
  const porIniciar = entrega.status === 'assigned'
  // Both steps stand in the same place, and where the list had a delivery: the second tap of a nervous thumb must not
  // begin what the first has opened, and still less end what it began.
  const recienLlegado = useRecienLlegado(porIniciar ? 500 : 1_000, entrega.status)

  function avanzar(): void {
    if (recienLlegado) return
    if (porIniciar) onIniciar()
    else onCompletar()
  }

  const direccion = (
    <>
      <MapPin aria-hidden className="mt-0.5 size-5 shrink-0 text-enfasis" />
      <span className="grid gap-1">
        <span className="text-base/snug font-medium">{order.customer_address || 'Sin dirección'}</span>
        {destino && <span className="text-sm text-muted-foreground">Abrir en Maps</span>}
      </span>
    </>
  )
  return (
    <>
      <Tarjeta className="grid gap-3 p-4">
        <h2 className="text-xl font-semibold">{order.customer_name || 'Cliente'}</h2>
        {destino ? (
          <a
            href={urlBusquedaMapa(destino)}
            target="_blank"
            rel="noopener noreferrer"
            className="flex gap-3 rounded-xl bg-muted p-4 active:bg-accent"
          >
            {direccion}
          </a>
        ) : (
          <p className="flex gap-3 rounded-xl bg-muted p-4">{direccion}</p>
        )}
        {order.notes && <p>📝 {order.notes}</p>}
        <div className="grid gap-2 empty:hidden">
          {destino && entrega.status === 'en_route' && (
            <a
              href={urlComoLlegar(destino)}
              target="_blank"
              rel="noopener noreferrer"
              className={estilosBoton({ variant: 'slate', size: 'lg' })}
            >
              <Navigation aria-hidden />
              Navegar (cómo llegar)
            </a>
          )}
          {order.customer_phone && (
            <a
              href={enlaceDeLlamada(order.customer_phone)}
              className={unirClases(estilosBoton({ variant: 'outline', size: 'lg' }), 'tabular-nums')}
            >
              <Phone aria-hidden />
              {formatearTelefono(order.customer_phone)}
            </a>
          )}
        </div>
      </Tarjeta>

      <Tarjeta className="grid gap-3 p-4">
        <h2 className="font-semibold">Pedido</h2>
        <ul className="grid gap-2">
          {order.order_items.map(({ id, quantity, product_name, notes }) => (
            <li key={id}>
              <span className="font-semibold tabular-nums">{quantity}x</span> {product_name}
              {notes && <span className="text-muted-foreground"> ({notes})</span>}
            </li>
          ))}
        </ul>
        <FormaDePago order={order} />
      </Tarjeta>
      {started_at && (
        <p className="text-center text-sm text-muted-foreground tabular-nums">
          Iniciado: {formatearFecha(started_at, 'hora')}
        </p>
      )}

      {/* It stays where it is, whatever comes above: if it rested too, a press would go through it to the telephone number. */}
      <div className="pointer-events-auto! sticky bottom-0 order-2 -mx-4 mt-auto border-t bg-background px-4 pt-3 pb-[max(0.75rem,env(safe-area-inset-bottom))]">
        <p className="flex items-baseline justify-between gap-3 pb-2">
          <span className={pagado ? 'text-success' : undefined}>
            {pagado ? (order.paid_online ? 'Ya pagado en línea:' : 'Ya pagado:') : 'Total a cobrar:'}
          </span>
          <span className="font-display text-2xl font-semibold tabular-nums">{formatearImporte(monto)}</span>
        </p>
        <Button size="lg" aria-disabled={recienLlegado} onClick={avanzar} className="h-16 w-full text-lg">
          {porIniciar ? 'Iniciar Entrega' : 'Completar Entrega'}
        </Button>
      </div>
    </>
  )
}
