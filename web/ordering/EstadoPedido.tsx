import { Bike, CircleX } from 'lucide-react'
import { Link, useParams } from 'react-router'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { enlaceDeLlamada } from '@/core/texto/telefono.ts'
import { avancePedido } from '@/ordering/seguimiento/avancePedido.ts'
import { LineaDePasos } from '@/ordering/seguimiento/LineaDePasos.tsx'
import { leerPorLiga } from '@/ordering/seguimiento/leerPorLiga.ts'
import { totalDePedido } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import type { PedidoPorLiga } from '@/ordering/seguimiento/PedidoPorLiga.ts'
import { PorConfirmar } from '@/ordering/seguimiento/PorConfirmar.tsx'
import { RegresaALaTarjeta } from '@/ordering/seguimiento/RegresaALaTarjeta.tsx'
import { horaPrometida, textoDePago } from '@/ordering/seguimiento/textosDelPedido.ts'
import { pasosPorLiga, tituloPorLiga } from '@/ordering/seguimiento/textosPorLiga.ts'
import { useSondeo } from '@/ordering/seguimiento/useSondeo.ts'
import { useContacto } from '@/site/informacion/useContacto.ts'
import { useTemaDelSitio } from '@/site/useTemaDelSitio.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { unirClases } from '@/ui/unirClases.ts'

const CADA_MS = 6_000

/** Where a guest sees how far the order behind his link is. */
export default function EstadoPedido() {
  useTitulo('Tu pedido')
  const { oscuro, listo } = useTemaDelSitio()
  const { token = '' } = useParams()
  const { datos, fallo } = useSondeo({
    clave: ['pedido-por-liga', token],
    leer: () => leerPorLiga(token),
    cadaMs: CADA_MS,
    activo: token !== '',
  })
  if (!listo || (token && !datos && !fallo)) return <PaginaCargando />
  if (datos) return <Estado pedido={datos} oscuro={oscuro} falla={fallo !== null} />
  return (
    <main className="sitio grid min-h-dvh place-content-center justify-items-center gap-5 p-6 text-center">
      <CircleX aria-hidden className="size-14 stroke-[1.5] text-muted-foreground" />
      <p role="alert" className="sitio-h text-2xl">
        {token ? mensajeDeError(fallo, 'Error') : 'Link inválido'}
      </p>
      <Link to="/" className="sitio-btn sitio-btn-contorno">
        Ir a {nombreEmpresa('la página principal')}
      </Link>
    </main>
  )
}

interface EstadoProps {
  readonly pedido: PedidoPorLiga
  readonly oscuro: boolean
  /** The last question got no answer: what is shown is older. */
  readonly falla: boolean
}

function Estado({ pedido, oscuro, falla }: EstadoProps) {
  const { status, order_type, order_number, delivery, items = [], delivery_fee, por_confirmar } = pedido
  const aDomicilio = order_type === 'delivery'
  const cancelado = status === 'cancelado'
  const { paso } = avancePedido(pedido)
  const promesa = horaPrometida(pedido)
  return (
    <main className="sitio mx-auto grid w-full max-w-lg grid-cols-1 content-start gap-5 px-4 pt-[calc(1.25rem+env(safe-area-inset-top))] pb-10">
      <header className="flex min-h-11 items-center justify-between gap-3">
        <LogoRestaurante onDark={oscuro} className="h-10 w-auto max-w-48" />
        {order_number && (
          <span className="rounded-full bg-muted px-3.5 py-1.5 font-semibold tabular-nums">
            #{order_number}
          </span>
        )}
      </header>
      <div>
        <div role="status">
          <h1 className="sitio-h sitio-h-seccion">{tituloPorLiga(pedido)}</h1>
        </div>
        {promesa && <p className="mt-3 text-lg font-medium text-pretty">{promesa}</p>}
        <p className="mt-3 flex items-center gap-2 text-sm text-muted-foreground">
          <span
            aria-hidden
            className={unirClases(
              'size-2 shrink-0 rounded-full',
              falla ? 'bg-destructive' : 'bg-success motion-safe:animate-pulse',
            )}
          />
          <span>
            <span aria-live="polite">
              {falla ? 'Sin conexión: puede haber cambiado' : 'Se actualiza solo'}
            </span>{' '}
            · {aDomicilio ? 'entrega a domicilio' : 'recoger en sucursal'}
          </span>
        </p>
      </div>
      {delivery?.status === 'en_route' && delivery.tracking_token && (
        <Link to={`/seguir/${delivery.tracking_token}`} className="sitio-btn sitio-btn-primario min-h-13">
          <Bike aria-hidden />
          Ver a tu repartidor en el mapa
        </Link>
      )}
      <section aria-label="Estado del pedido" className="sitio-tarjeta p-5 sm:p-7">
        {cancelado ? (
          <Cancelado />
        ) : por_confirmar ? (
          <PorConfirmar />
        ) : (
          <LineaDePasos pasos={pasosPorLiga(pedido)} actual={paso} />
        )}
      </section>
      <section className="sitio-tarjeta grid gap-4 p-5 sm:p-7">
        <h2 className="sitio-h text-xl">Tu pedido</h2>
        <ul className="grid gap-1.5">
          {items.map(({ qty, name }, lugar) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same dish may stand on two lines, which keep their places
            <li key={lugar} className="wrap-anywhere">
              {qty}× {name}
            </li>
          ))}
        </ul>
        <Importes className="text-base">
          {Number(delivery_fee) > 0 && (
            <Importe
              nombre="Incluye envío"
              monto={formatearMoneda(Number(delivery_fee))}
              className="text-muted-foreground"
            />
          )}
          <Importe nombre="Total" monto={formatearMoneda(totalDePedido(pedido))} destacado />
        </Importes>
        <p className="text-sm text-muted-foreground">{textoDePago(pedido)}</p>
        <RegresaALaTarjeta devuelto={pedido.devuelto} />
      </section>
      <Link to="/menu" className="sitio-enlace justify-self-center">
        Ver el menú
      </Link>
    </main>
  )
}

function Cancelado() {
  const { telefono, whatsapp } = useContacto()
  const enlace = whatsapp?.enlace ?? (telefono && enlaceDeLlamada(telefono))
  return (
    <p className="text-pretty">
      Este pedido fue cancelado.
      {enlace && (
        <>
          {' '}
          Si tienes dudas,{' '}
          <a href={enlace} className="font-medium underline underline-offset-4">
            {whatsapp ? 'escríbenos por WhatsApp' : `llama al ${telefono}`}
          </a>
          .
        </>
      )}
    </p>
  )
}
