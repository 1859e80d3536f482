import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { useReintento } from '@/core/conexion/useReintento.ts'
import {
  anotarPago,
  esDeQuienMira,
  olvidarPedidoEnCamino,
  pedidoEnCamino,
  recuperarPedidoEnCamino,
} from '@/ordering/checkout/pedidoEnCamino.ts'
import type { PedidoHallado } from '@/ordering/checkout/usePedidoSinRespuesta.ts'
import { sinLoPedido } from '@/site/carrito/Carrito.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'
import { avisar } from '@/ui/avisos.tsx'

interface Pendiente {
  readonly p: string
  /** The payment page says that its button was pressed; else it was left in another way. */
  readonly cancelado: boolean
}

interface PagoSoltado {
  readonly pagado: boolean
  readonly deInvitado: boolean
  readonly abierto: boolean
}

const NO_SE_COBRO = 'El pago con tarjeta se canceló. No se hizo ningún cargo; puedes intentarlo de nuevo.'

/**
 * Somebody is back from the payment page, by its button, by the browser's, or in a new tab: what he would have paid with is
 * his again, and if it was paid after all, his order is shown. Nothing is said of a charge before the card service was asked.
 * Where something else is about to be ordered by now, the page only tells of what was paid.
 */
export function usePagoPendiente(): PedidoHallado | null {
  const { items, removeOrdered } = useCart()
  const [hallado, setHallado] = useState<PedidoHallado | null>(null)
  const [parametros, setParametros] = useSearchParams()
  const { refresh } = useCustomer()
  const datos = useQueryClient()
  const ir = useNavigate()
  const [pendiente, setPendiente] = useState<Pendiente | null>(() => guardado())
  const [fallo, setFallo] = useState(false)

  const cancelado = parametros.get('cancelado') === '1'
  const deLaLiga = parametros.get('p')
  useEffect(() => {
    if (!cancelado) return
    const p = deLaLiga ?? guardado()?.p
    if (p) setPendiente({ p, cancelado: true })
    else avisar.nota(NO_SE_COBRO, { duracionMs: 8_000 })
    setParametros({}, { replace: true })
  }, [cancelado, deLaLiga, setParametros])

  useEffect(() => {
    void recuperarPedidoEnCamino().then(() => setPendiente((actual) => actual ?? guardado()))
  }, [])

  // The browser's own button may bring the page back as it was left.
  useEffect(() => {
    const alVolver = ({ persisted }: PageTransitionEvent) => {
      if (persisted) setPendiente(guardado())
    }
    window.addEventListener('pageshow', alVolver)
    return () => window.removeEventListener('pageshow', alVolver)
  }, [])

  const soltar = useEffectEvent(async () => {
    if (!pendiente) return
    const { p } = pendiente
    const pago = await llamarApiPublica<PagoSoltado>('pago_cancelado', {
      method: 'POST',
      params: { p },
    }).catch((causa) => {
      console.warn('pago_cancelado', causa)
      return null
    })
    setFallo(!pago || pago.abierto === true)
    if (!pago || pago.abierto) return
    setPendiente(null)
    if (pago.pagado) {
      const ruta = `/checkout/gracias?${new URLSearchParams({ p, ...(pago.deInvitado && { g: '1' }) })}`
      const { pago: esperado, pagando, envio } = pedidoEnCamino()
      if (esperado === p && pagando && sinLoPedido(items, pagando).length > 0) {
        removeOrdered(pagando)
        olvidarPedidoEnCamino()
        return setHallado({ ruta, nombre: envio?.solicitud.guest?.name, pagado: true })
      }
      // What was paid leaves the cart there.
      return void (await ir(ruta, { replace: true }))
    }
    anotarPago(undefined)
    if (pendiente.cancelado) avisar.nota(NO_SE_COBRO, { duracionMs: 8_000 })
    await Promise.all([refresh(), datos.invalidateQueries({ queryKey: ['cotizacion'] })])
  })
  useEffect(() => {
    if (pendiente) void soltar()
  }, [pendiente])
  useReintento(fallo, () => soltar())
  return hallado
}

function guardado(): Pendiente | null {
  const pedido = pedidoEnCamino()
  const { pago } = pedido
  return pago && esDeQuienMira(pedido) ? { p: pago, cancelado: false } : null
}
