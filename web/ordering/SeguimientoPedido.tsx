import { Bike, MapPin, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { Link, useParams } from 'react-router'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { PideSesion } from '@/ordering/cuenta/PideSesion.tsx'
import { avancePedido, haAcabado } from '@/ordering/seguimiento/avancePedido.ts'
import { CuentaDelPedido } from '@/ordering/seguimiento/CuentaDelPedido.tsx'
import { fechaDePedido } from '@/ordering/seguimiento/fechaDePedido.ts'
import { LineaDePasos } from '@/ordering/seguimiento/LineaDePasos.tsx'
import type { PedidoSeguido } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import { PorConfirmar } from '@/ordering/seguimiento/PorConfirmar.tsx'
import { pasosSeguimiento } from '@/ordering/seguimiento/pasosSeguimiento.ts'
import { RegresaALaTarjeta } from '@/ordering/seguimiento/RegresaALaTarjeta.tsx'
import { horaPrometida, textoDePago } from '@/ordering/seguimiento/textosDelPedido.ts'
import { useSondeo } from '@/ordering/seguimiento/useSondeo.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

const CADA_MS = 12_000

/** Where a customer sees how far his own order is. */
export default function SeguimientoPedido() {
  useTitulo('Seguimiento del pedido')
  const { id = '' } = useParams()
  const { user, loading, roleLoading, sinConfirmar } = useAuth()
  const { isCustomer } = useCustomer()
  const { datos, fallo, preguntando, preguntar } = useSondeo({
    clave: ['pedido-del-cliente', user?.id, id],
    leer: () => leerPedido(id),
    cadaMs: CADA_MS,
    activo: isCustomer && id !== '',
    termina: haAcabado,
  })

  if (!user && !loading) return <PideSesion />
  if (datos) {
    return (
      <Pedido
        pedido={datos}
        falla={fallo !== null}
        preguntando={preguntando}
        onPreguntar={async () => void (await preguntar())}
      />
    )
  }
  // Without an answer nobody knows whether there is such an order: "not found" would have it ordered again.
  const sinRespuesta = !fallo || esErrorDeRed(fallo)
  if (loading || roleLoading || sinConfirmar || (isCustomer && sinRespuesta)) {
    return <Cargando>{fallo ? 'Sin conexión. Seguimos buscando tu pedido…' : 'Buscando tu pedido…'}</Cargando>
  }
  return (
    <Contenedor angosto className="sitio py-20 text-center">
      <h1 className="sitio-h sitio-h-seccion mb-8">Pedido no encontrado</h1>
      <Link to="/mis-pedidos" className="sitio-btn sitio-btn-primario">
        Mis pedidos
      </Link>
    </Contenedor>
  )
}

async function leerPedido(id: string): Promise<PedidoSeguido> {
  const { order, delivery = null } = await llamarApiCliente<{
    readonly order: PedidoSeguido
    readonly delivery: PedidoSeguido['delivery']
  }>('order', { params: { id } })
  if (!order) throw new Error('Pedido no encontrado')
  return { ...order, delivery, status: delivery?.status === 'cancelled' ? 'cancelado' : order.status }
}

interface PedidoProps {
  readonly pedido: PedidoSeguido
  /** The last question got no answer: what is shown is older. */
  readonly falla: boolean
  readonly preguntando: boolean
  readonly onPreguntar: () => Promise<void>
}

function Pedido({ pedido, falla, preguntando, onPreguntar }: PedidoProps) {
  const { status, order_type, order_number, created_at, customer_address, delivery } = pedido
  const promesa = horaPrometida(pedido)
  const { terminado, paso } = avancePedido(pedido)
  return (
    <Contenedor angosto className="sitio grid grid-cols-1 gap-5 py-8 sm:py-12">
      <header className="flex items-start justify-between gap-3">
        <div>
          <h1 className="sitio-h sitio-h-seccion">Seguimiento del pedido</h1>
          <p className="sitio-texto mt-2">
            {order_number && <strong className="tabular-nums">#{order_number} · </strong>}
            {order_type === 'delivery' ? 'A domicilio' : 'Recoger en sucursal'} ·{' '}
            <span className="whitespace-nowrap">{fechaDePedido(created_at)}</span>
          </p>
          {promesa && <p className="mt-3 text-lg font-medium text-pretty">{promesa}</p>}
        </div>
        {!haAcabado(pedido) && (
          <BotonIcono
            etiqueta="Actualizar"
            icono={RefreshCw}
            className={preguntando ? '[&_svg]:animate-spin' : undefined}
            onClick={() => void onPreguntar()}
          />
        )}
      </header>
      <AvisoDeLectura falla={falla} />
      {delivery?.status === 'en_route' && delivery.tracking_token && (
        <Link
          to={`/seguir/${delivery.tracking_token}`}
          className="sitio-r sitio-lleno flex items-center gap-4 p-5"
        >
          <Bike aria-hidden className="size-8 shrink-0" />
          <span className="grow">
            <span className="block text-lg font-semibold">Tu pedido va en camino</span>
            <span className="block">Ver al repartidor en el mapa</span>
          </span>
          <span aria-hidden className="text-2xl">
            →
          </span>
        </Link>
      )}
      <section aria-live="polite" aria-label="Estado del pedido" className="sitio-tarjeta p-5 sm:p-7">
        {status === 'cancelado' ? (
          <p className="text-xl font-semibold text-destructive">Pedido cancelado</p>
        ) : pedido.por_confirmar ? (
          <PorConfirmar />
        ) : (
          <LineaDePasos pasos={pasosSeguimiento(pedido)} actual={terminado ? 4 : paso} enCurso="En curso…" />
        )}
      </section>
      <section className="sitio-tarjeta grid gap-4 p-5 sm:p-7">
        <h2 className="sitio-h text-xl">Tu pedido</h2>
        <CuentaDelPedido pedido={pedido} />
        <p className="text-sm text-muted-foreground">{textoDePago(pedido)}</p>
        <RegresaALaTarjeta devuelto={pedido.devuelto} />
        {customer_address && (
          <p className="flex gap-2 text-sm text-muted-foreground">
            <MapPin aria-hidden className="mt-0.5 size-4 shrink-0" />
            <span className="wrap-anywhere">{customer_address}</span>
          </p>
        )}
      </section>
      {status === 'pendiente' && <BotonCancelar pedido={pedido.id} onIntento={onPreguntar} />}
      <Link to="/mis-pedidos" className="sitio-enlace justify-self-center gap-2">
        Volver a mis pedidos
      </Link>
    </Contenedor>
  )
}

interface BotonCancelarProps {
  readonly pedido: string
  readonly onIntento: () => Promise<void>
}

function BotonCancelar({ pedido, onIntento }: BotonCancelarProps) {
  const { refresh } = useCustomer()
  const [ocupado, setOcupado] = useState(false)

  async function cancelar(): Promise<void> {
    const si = await confirmar({
      titulo: '¿Cancelar este pedido?',
      accion: 'Cancelar pedido',
      regreso: 'Conservarlo',
      destructiva: true,
    })
    if (!si) return
    setOcupado(true)
    try {
      const { devuelto } = await llamarApiCliente<{ devuelto?: number | null }>('cancel_order', {
        method: 'POST',
        body: { id: pedido },
      })
      avisar.exito('Pedido cancelado', {
        ...(devuelto && { descripcion: `Te devolvemos ${formatearMoneda(devuelto)} a tu tarjeta.` }),
      })
    } catch (causa) {
      avisar.error(mensajeDeError(causa, 'No se pudo cancelar'))
    }
    // After a refusal too, which tells of a kitchen that has begun; and an answer may get lost.
    await onIntento()
    // The balance that had paid a part of it is there again.
    void refresh()
    setOcupado(false)
  }

  return (
    <Button variant="outline" size="lg" ocupado={ocupado} onClick={() => void cancelar()}>
      Cancelar pedido
    </Button>
  )
}
