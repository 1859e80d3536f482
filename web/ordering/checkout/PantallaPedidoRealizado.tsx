/*
 * Confirms a placed order and offers the way to follow it. The text adapts to the result it
 * receives: whether a guest ordered, whether an earlier order turned out to have arrived, whether
 * it was a test, and whether the total differs from the one shown before. `Seguimiento` picks the
 * tracking link from what identifies the order. On mount the screen also starts the celebration.
 */
import { Check } from 'lucide-react'
import { useEffect } from 'react'
import { Link } from 'react-router'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { festejarPedido } from '@/ordering/checkout/festejarPedido.ts'
import type { PedidoRealizado } from '@/ordering/checkout/useRealizarPedido.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { useDesdeArriba } from '@/ui/useDesdeArriba.ts'

/** The order has arrived: says so, and leads to where it can be followed. */
export function PantallaPedidoRealizado({ pedido }: { readonly pedido: PedidoRealizado }) {
  // `comoEstaba` is the warning text for an order that had already arrived. `faltan` changes the
  // heading to speak of the earlier order and, inside that warning, adds that later items are
  // still in the cart.
  const { deInvitado, order_id, public_token, prueba, comoEstaba, faltan, total_a_pagar, totalMostrado } =
    pedido
  // Warns only when a total came back and differs: 240 against 180 does, a missing total does not.
  // `Number` lets a total sent as '180.00' equal 180. With `comoEstaba` set, that message takes
  // the place of this one.
  const otroTotal = !comoEstaba && total_a_pagar !== undefined && Number(total_a_pagar) !== totalMostrado
  useDesdeArriba()
  // The empty list keeps later renders from celebrating again. `void` drops the returned promise,
  // since React expects an effect to return nothing or a cleanup function.
  useEffect(() => void festejarPedido(), [])
  return (
    <Contenedor angosto className="grid justify-items-center py-16 text-center">
      <span className="grid size-20 animate-[sitio-brotar_0.6s_linear(0,0.5_20%,1.1_45%,0.96_70%,1)] place-items-center rounded-full bg-success text-success-foreground">
        <Check aria-hidden className="size-10" strokeWidth={3} />
      </span>
      <h1 className="sitio-h sitio-h-seccion mt-7">
        {faltan ? 'Tu pedido anterior sí llegó' : '¡Pedido realizado!'}
      </h1>
      <p className="sitio-texto mt-4 max-w-md text-lg text-pretty">
        {deInvitado
          ? 'Tu pedido fue enviado a la sucursal. Guarda el enlace de seguimiento: se actualiza en tiempo real.'
          : 'Tu pedido fue enviado a la sucursal. Puedes seguir su estado en "Mis pedidos".'}
      </p>
      {comoEstaba && (
        <p role="alert" className="mt-5 max-w-md rounded-xl bg-warning/12 p-4 text-pretty">
          {comoEstaba}
          {faltan && <strong> Lo que agregaste después no está pedido: sigue en tu carrito.</strong>}
        </p>
      )}
      {otroTotal && (
        <p role="alert" className="mt-5 max-w-md rounded-xl bg-warning/12 p-4 text-pretty">
          El total es {formatearMoneda(total_a_pagar)}, y no {formatearMoneda(totalMostrado)}.
        </p>
      )}
      {prueba && (
        <p className="mt-5 max-w-md rounded-xl bg-warning/12 p-4 text-sm text-pretty">
          Es un pedido de prueba: llegó a cocina con la nota «PEDIDO DE PRUEBA». Si no lo van a preparar,
          cancélalo desde Caja.
        </p>
      )}
      <div className="mt-9 grid w-full max-w-xs gap-3">
        <Seguimiento deInvitado={deInvitado} pedido={order_id} token={public_token} />
        <Link to="/menu" className="sitio-btn sitio-btn-contorno">
          Seguir comprando
        </Link>
      </div>
      {/* Staff order as guests too, and have an account. */}
      {deInvitado && !leerSesionGuardada() && (
        <p className="mt-9 max-w-md text-sm text-pretty text-muted-foreground">
          ¿Quieres repetir tus pedidos con un toque y guardar tus direcciones?{' '}
          <Link
            to="/registro?next=/checkout"
            className="font-medium text-foreground underline underline-offset-4"
          >
            Crea tu cuenta
          </Link>{' '}
          con este mismo teléfono.
        </p>
      )}
    </Contenedor>
  )
}

interface SeguimientoProps {
  readonly deInvitado: boolean
  readonly pedido: string | undefined
  readonly token: string | undefined
}

/**
 * Guests follow the order by its public token, customers with an account by its id.
 */
function Seguimiento({ deInvitado, pedido, token }: SeguimientoProps) {
  // Without a token a guest has no page to be sent to, so the button is left out and only the link
  // to the menu remains.
  if (deInvitado && !token) return null
  // For a guest the token is certain here. Token 't' gives '/p/t'; with an account, id 'o' gives
  // '/pedido/o', and no id leads to '/mis-pedidos', where the label changes to match.
  const ruta = deInvitado ? `/p/${token}` : pedido ? `/pedido/${pedido}` : '/mis-pedidos'
  return (
    <Link to={ruta} className="sitio-btn sitio-btn-primario min-h-13">
      {deInvitado || pedido ? 'Seguir mi pedido' : 'Ver mis pedidos'}
    </Link>
  )
}
