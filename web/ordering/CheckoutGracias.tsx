import { LoaderCircle, TriangleAlert } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { Link, useNavigate, useSearchParams } from 'react-router'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { monedaEmpresa } from '@/core/empresa/empresaActual.ts'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { enlaceDeLlamada } from '@/core/texto/telefono.ts'
import { festejarPedido } from '@/ordering/checkout/festejarPedido.ts'
import {
  olvidarPedidoEnCamino,
  pedidoEnCamino,
  recuperarPedidoEnCamino,
} from '@/ordering/checkout/pedidoEnCamino.ts'
import { olvidarBorrador } from '@/ordering/checkout/useBorrador.ts'
import { leerPagado } from '@/ordering/gracias/leerPagado.ts'
import { recordarPedidoDeInvitado } from '@/ordering/historial/pedidosDeInvitado.ts'
import { useSondeo } from '@/ordering/seguimiento/useSondeo.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { IlustracionHastaTuPuerta } from '@/site/ilustraciones/IlustracionHastaTuPuerta.tsx'
import { useContacto } from '@/site/informacion/useContacto.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

/** Most orders are there after some seconds. */
const TARDA_MS = 45_000

/** Where the payment page sends people who have paid: waits for their order and leads to it. */
export default function CheckoutGracias() {
  const [parametros] = useSearchParams()
  const pago = parametros.get('p')
  const deInvitado = parametros.get('g') === '1'
  const { clear, removeOrdered } = useCart()
  const ir = useNavigate()
  const [tarda, setTarda] = useState(false)
  const { datos: pagado } = useSondeo({
    clave: ['pedido-pagado', pago],
    leer: () => leerPagado(pago ?? '', deInvitado),
    cadaMs: tarda ? 10_000 : 2_000,
    // The card service is asked as well, and who has paid must not be left here by a slow line.
    esperaMs: PACIENCIA_LARGA_MS,
    activo: pago !== null,
    termina: ({ order_id, sin_pedido }) => Boolean(order_id || sin_pedido),
  })
  const { telefono, whatsapp } = useContacto()
  const { user } = useAuth()
  const numero = telefono || whatsapp?.numero
  const alNumero = numero && (
    <a href={enlaceDeLlamada(numero)} className="font-medium whitespace-nowrap underline">
      al {numero}
    </a>
  )

  const alLlegar = useEffectEvent(() => {
    const { pago: esperado, pagando } = pedidoEnCamino()
    // Loaded once more, or on a device that pays for nothing: what lies in its cart is another meal.
    if (pago && esperado !== pago) return
    if (pagando) removeOrdered(pagando)
    else clear()
    olvidarPedidoEnCamino()
    olvidarBorrador()
  })
  // Phones kill the browser while its owner is in his bank's app.
  useEffect(() => void recuperarPedidoEnCamino().then(() => alLlegar()), [])

  useEffect(() => {
    const reloj = setTimeout(() => setTarda(true), TARDA_MS)
    return () => clearTimeout(reloj)
  }, [])
  const alSaber = useEffectEvent(() => {
    const { order_id, public_token, amount, prueba } = pagado ?? {}
    if (!order_id) return
    const value = Number(amount)
    if (!prueba) rastrearEvento('Purchase', { ...(value && { value }), currency: monedaEmpresa() }, order_id)
    if (deInvitado && public_token) recordarPedidoDeInvitado(order_id, public_token)
    void festejarPedido()
    ir(deInvitado && public_token ? `/p/${public_token}` : `/pedido/${order_id}`, { replace: true })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: once it is known
  useEffect(() => alSaber(), [pagado])

  if (!pago) {
    return (
      <Vista
        icono={<TriangleAlert aria-hidden className="size-16 stroke-[1.5] text-warning" />}
        titulo="No pudimos identificar tu pago"
        conEnlace={user !== null}
      >
        {user ? (
          'Si tu tarjeta fue cobrada, tu pedido aparecerá en "Mis pedidos" en unos momentos.'
        ) : (
          <>Si tu tarjeta fue cobrada, llama al restaurante {alNumero} para confirmar tu pedido.</>
        )}
      </Vista>
    )
  }
  if (pagado?.sin_pedido) {
    return (
      <Vista
        icono={<TriangleAlert aria-hidden className="size-16 stroke-[1.5] text-warning" />}
        titulo="Tu pago llegó, pero tu pedido no"
      >
        El restaurante ya tiene el aviso. No vuelvas a pagar: llama {alNumero} para que preparen tu pedido o
        te devuelvan tu dinero.
      </Vista>
    )
  }
  if (tarda) {
    return (
      <Vista
        icono={<IlustracionHastaTuPuerta className="size-24 text-enfasis" />}
        titulo="¡Pago recibido!"
        conEnlace={!deInvitado}
      >
        {deInvitado
          ? 'Estamos registrando tu pedido. No cierres esta página: en cuanto esté te llevamos a él.'
          : 'Estamos registrando tu pedido. Aparecerá en "Mis pedidos" en un momento.'}
      </Vista>
    )
  }
  return (
    <Vista
      icono={
        <span className="animate-pulse">
          <LoaderCircle aria-hidden className="size-16 animate-spin stroke-[1.5] text-enfasis" />
        </span>
      }
      titulo="Confirmando tu pago…"
    >
      Un momento, estamos registrando tu pedido y enviándolo a la sucursal.
    </Vista>
  )
}

interface VistaProps {
  readonly icono: ReactNode
  readonly titulo: string
  readonly conEnlace?: boolean
  readonly children: ReactNode
}

function Vista({ icono, titulo, conEnlace, children }: VistaProps) {
  useTitulo(titulo)
  return (
    <Contenedor angosto className="sitio grid justify-items-center py-20 text-center">
      {icono}
      <div role="status">
        <h1 className="sitio-h sitio-h-seccion mt-7">{titulo}</h1>
        <p className="sitio-texto mx-auto mt-4 max-w-md text-lg text-pretty">{children}</p>
      </div>
      {conEnlace && (
        <Link to="/mis-pedidos" className="sitio-btn sitio-btn-primario mt-9">
          Ver mis pedidos
        </Link>
      )}
    </Contenedor>
  )
}
