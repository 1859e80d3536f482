import { useQuery } from '@tanstack/react-query'
import { Bike, ExternalLink, MessageCircle, Phone } from 'lucide-react'
import type { ReactNode } from 'react'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { numeroInternacional } from '@/core/texto/numeroInternacional.ts'
import { enlaceDeLlamada, esTelefono, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { type EntregaLeida, leerEntrega } from '@/reports/entregas/EntregaLeida.ts'
import { horaAmPm, minutosEntre } from '@/reports/entregas/tiemposDeEntrega.ts'
import { urlBusquedaMapa, urlMapaIncrustado } from '@/site/mapas.ts'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface DetalleEntregaProps {
  /** The order that was brought; null closes the dialog. */
  readonly pedido: string | null
  readonly onCerrar: () => void
}

/** Whom an order was brought to, where, by whom and how fast. */
export function DetalleEntrega({ pedido, onCerrar }: DetalleEntregaProps) {
  const { data, error } = useQuery({
    queryKey: ['detalle-entrega', pedido],
    queryFn: () => leerEntrega(pedido ?? ''),
    enabled: pedido !== null,
    retry: (veces, falla) => veces < 2 && esErrorTransitorio(falla),
  })
  return (
    <Dialogo
      abierto={pedido !== null}
      onCambio={(abierto) => !abierto && onCerrar()}
      titulo={
        <span className="flex flex-wrap items-center gap-2">
          <Bike aria-hidden className="size-5 text-enfasis" />
          Entrega a domicilio
          {data?.pedido.numero && <Insignia>#{data.pedido.numero}</Insignia>}
        </span>
      }
    >
      {data ? (
        <Entrega {...data} />
      ) : error ? (
        <p role="alert" className="py-6 text-destructive">
          {mensajeDeError(error)}
        </p>
      ) : (
        <Cargando />
      )}
    </Dialogo>
  )
}

function Entrega({ cliente, direccion, sucursal, pedido, repartidor }: EntregaLeida) {
  return (
    <div className="grid grid-cols-1 gap-4 text-sm">
      <Cliente {...cliente} />
      <Direccion {...direccion} sucursal={sucursal} />
      {pedido.notas && (
        <p className="rounded-xl bg-warning/14 p-4 whitespace-pre-line text-warning">{pedido.notas}</p>
      )}
      <Recorrido pedido={pedido} repartidor={repartidor} />
      <p className="flex flex-wrap items-baseline justify-between gap-3 border-t pt-4">
        <span className="text-muted-foreground">
          {pedido.pagado_en_linea ? 'Pagado en línea' : pedido.pagado ? 'Cobrado en Caja' : 'Por cobrar'}
          {Boolean(pedido.envio) && ` · envío ${formatearMoneda(pedido.envio)}`}
        </span>
        <strong className="text-lg tabular-nums">
          {formatearMoneda(pedido.total - (pedido.descuento ?? 0))}
        </strong>
      </p>
    </div>
  )
}

function Cliente({ nombre, telefono, correo, pedidos, cliente_desde }: EntregaLeida['cliente']) {
  const numero = telefonoDiezDigitos(telefono)
  const chat = numeroInternacional(telefono ?? '', empresaActual()?.country ?? '')
  return (
    <Caja>
      <p className="text-base font-semibold">{nombre || 'Sin nombre'}</p>
      <p className="text-muted-foreground">
        {pedidos > 1 ? `Cliente frecuente: ${pedidos} pedidos` : 'Primer pedido'}
        {cliente_desde && ` · desde ${diaMesAno(cliente_desde)}`}
      </p>
      {correo && <p className="break-words text-muted-foreground">{correo}</p>}
      {esTelefono(numero) && (
        <div className="mt-2 flex flex-wrap gap-2">
          <Button asChild variant="outline">
            <a href={enlaceDeLlamada(numero)}>
              <Phone aria-hidden />
              {numero}
            </a>
          </Button>
          {chat && (
            <Button asChild variant="outline">
              <a href={`https://wa.me/${chat}`} target="_blank" rel="noopener noreferrer">
                <MessageCircle aria-hidden />
                WhatsApp
              </a>
            </Button>
          )}
        </div>
      )}
    </Caja>
  )
}

/** "3 de ene 2027" */
function diaMesAno(fecha: string): string {
  const parte = (opciones: Intl.DateTimeFormatOptions) => formatearFecha(fecha, opciones)
  return `${parte({ day: 'numeric' })} de ${parte({ month: 'short' })} ${parte({ year: 'numeric' })}`
}

interface DireccionProps extends Readonly<EntregaLeida['direccion']> {
  readonly sucursal: string | null
}

function Direccion({ texto, entre_calles, referencias, lat, lng, distancia_km, sucursal }: DireccionProps) {
  const hayPunto = lat !== null && lng !== null
  const lugar = hayPunto ? `${lat},${lng}` : texto
  return (
    <Caja>
      <p className="font-medium">{texto || 'Sin dirección'}</p>
      {entre_calles && <p>Entre: {entre_calles}</p>}
      {referencias && <p>Referencias: {referencias}</p>}
      {distancia_km !== null && (
        <p className="text-muted-foreground">
          A {distancia_km} km de {sucursal || 'la sucursal'} (en línea recta)
        </p>
      )}
      {lugar && (
        <>
          <iframe
            title="Mapa de la entrega"
            src={urlMapaIncrustado(lugar, hayPunto ? 16 : 15)}
            loading="lazy"
            className="mt-2 h-52 w-full rounded-lg border bg-muted"
          />
          {!hayPunto && (
            <p className="text-muted-foreground">
              Ubicación aproximada: este pedido no guardó el punto del mapa, se busca por el texto de la
              dirección.
            </p>
          )}
          <Button asChild variant="outline" className="mt-2 justify-self-start">
            <a href={urlBusquedaMapa(lugar)} target="_blank" rel="noopener noreferrer">
              <ExternalLink aria-hidden />
              Abrir en Google Maps
            </a>
          </Button>
        </>
      )}
    </Caja>
  )
}

function Recorrido({ pedido, repartidor }: Pick<EntregaLeida, 'pedido' | 'repartidor'>) {
  const enCamino = minutosEntre(repartidor?.salio, repartidor?.entregado)
  const hastaLaPuerta = minutosEntre(pedido.creado, repartidor?.entregado)
  const tarde =
    pedido.prometido &&
    repartidor?.entregado &&
    Date.parse(repartidor.entregado) > Date.parse(pedido.prometido)
  const horas: [que: string, cuando: string][] = [
    ['Pedido', horaAmPm(pedido.creado)],
    ['Hora prometida', horaAmPm(pedido.prometido)],
  ]
  if (repartidor) {
    horas.push(
      ['Asignado', horaAmPm(repartidor.asignado)],
      ['Salió', horaAmPm(repartidor.salio)],
      ['Entregado', horaAmPm(repartidor.entregado)],
    )
  }
  if (repartidor && enCamino !== null) horas.push(['En camino', `${enCamino} min`])
  return (
    <Caja>
      <p className="font-medium">{repartidor?.nombre || 'Sin repartidor asignado'}</p>
      <ul className="grid gap-x-6 gap-y-1 tabular-nums sm:grid-cols-2">
        {horas.map(([que, cuando]) => (
          <li key={que}>
            <span className="text-muted-foreground">{que}:</span> {cuando}
          </li>
        ))}
      </ul>
      {hastaLaPuerta !== null && (
        <p className="mt-1 flex items-center gap-2 font-medium">
          Del pedido a la puerta: {hastaLaPuerta} min
          {tarde && <Insignia tono="peligro">tarde</Insignia>}
        </p>
      )}
    </Caja>
  )
}

function Caja({ children }: { readonly children: ReactNode }) {
  return <section className="grid grid-cols-1 gap-1 rounded-xl border p-4">{children}</section>
}
