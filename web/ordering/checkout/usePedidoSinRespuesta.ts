import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { guardarCupon } from '@/core/sitio/cupon.ts'
import { seEnviaPedido } from '@/ordering/checkout/enviarPedido.ts'
import {
  esDeQuienMira,
  olvidarPedidoEnCamino,
  pedidoEnCamino,
  recuperarPedidoEnCamino,
  SOBRE_EL_PEDIDO,
} from '@/ordering/checkout/pedidoEnCamino.ts'
import { preguntarSiLlego } from '@/ordering/checkout/preguntarSiLlego.ts'
import { olvidarBorrador } from '@/ordering/checkout/useBorrador.ts'
import { recordarPedidoDeInvitado } from '@/ordering/historial/pedidosDeInvitado.ts'
import { sinLoPedido } from '@/site/carrito/Carrito.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { avisar } from '@/ui/avisos.tsx'

export interface PedidoHallado {
  /** Where it is followed. */
  readonly ruta: string
  readonly nombre: string | undefined
  /** By card: that is known before its order is. */
  readonly pagado?: boolean
}

/**
 * Asks about an order of which this device has heard nothing, until somebody answers. One that is there leaves the cart, and the
 * page leads to it; where something else is about to be ordered, perhaps by somebody else, it only tells of it. One that is paid
 * by card the checkout knows by its payment, which it ends (`usePagoPendiente`); elsewhere it is only looked for.
 */
export function usePedidoSinRespuesta({ alPagar = false } = {}) {
  const { items, removeOrdered } = useCart()
  const ir = useNavigate()
  const [hallado, setHallado] = useState<PedidoHallado | null>(null)
  const [falta, setFalta] = useState(false)
  const abierta = useRef(true)

  const preguntar = useEffectEvent(async () => {
    const pedido = pedidoEnCamino()
    if (!pedido.envio || !esDeQuienMira(pedido)) return setFalta(false)
    // Once that has ended unpaid, what was sent after it may have arrived.
    if (pedido.pago && alPagar) return setFalta(true)
    const respuesta = await preguntarSiLlego(pedido.clave).catch(() => null)
    // Taken out of the cart here as well, what was added since would go with it.
    if (seEnviaPedido()) return setFalta(true)
    const { clave, envio } = pedidoEnCamino()
    // Sent again meanwhile, it has been heard of; or somebody else has ordered.
    if (!abierta.current || clave !== pedido.clave) return
    setFalta(!respuesta)
    if (!respuesta?.order_id || !envio) return
    const { order_id, public_token = '' } = respuesta
    const { guest, items: platillos, cupon } = envio.solicitud
    const quedan = sinLoPedido(items, platillos).length > 0
    removeOrdered(platillos)
    olvidarPedidoEnCamino()
    avisar.retirar(SOBRE_EL_PEDIDO)
    if (guest) recordarPedidoDeInvitado(order_id, public_token)
    else if (cupon) guardarCupon('')
    const ruta = guest ? `/p/${public_token}` : `/pedido/${order_id}`
    if (quedan) return setHallado({ ruta, nombre: guest?.name })
    olvidarBorrador()
    avisar.exito('Tu pedido sí llegó a la sucursal')
    await ir(ruta, { replace: true })
  })
  useEffect(() => {
    abierta.current = true
    void recuperarPedidoEnCamino().then(() => preguntar())
    return () => {
      abierta.current = false
    }
  }, [])
  useReintento(falta, () => preguntar())

  return { hallado, preguntar: () => setFalta(true) }
}
