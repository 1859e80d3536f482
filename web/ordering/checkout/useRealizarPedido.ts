import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { monedaEmpresa } from '@/core/empresa/empresaActual.ts'
import { AVISO_PAUSA_EN_LINEA } from '@/core/pedidos/estadoHorarioWeb.ts'
import { guardarCupon } from '@/core/sitio/cupon.ts'
import { telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { enviarPedido, type PedidoEnviado } from '@/ordering/checkout/enviarPedido.ts'
import { guardarInvitado } from '@/ordering/checkout/invitadoGuardado.ts'
import { anotarPago, olvidarPedidoEnCamino, SOBRE_EL_PEDIDO } from '@/ordering/checkout/pedidoEnCamino.ts'
import { solicitudPedido } from '@/ordering/checkout/solicitudPedido.ts'
import { olvidarBorrador } from '@/ordering/checkout/useBorrador.ts'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { primerError } from '@/ordering/checkout/validarCheckout.ts'
import type { LugarDeEntrega } from '@/ordering/entrega/useDireccionDeEntrega.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import { leerLineas, sinLoPedido } from '@/site/carrito/Carrito.ts'
import { textoDelCarrito } from '@/site/carrito/carritoGuardado.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { avisar, prepararAvisos } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

const SIN_RESPUESTA = 'No hubo respuesta. Inténtalo otra vez: tu pedido no se hará dos veces.'

interface OpcionesDePedido {
  /** Somebody who has made his account a moment ago: the page still knows him as a guest. */
  readonly comoCliente?: boolean
  readonly cupon?: string | undefined
  readonly punto: LugarDeEntrega | null
  /** What the customer was told that it comes to. */
  readonly total: number
}

export interface PedidoRealizado extends Omit<PedidoEnviado, 'platillos'> {
  readonly totalMostrado: number
  /** It had arrived by an earlier try, and what was added since is still in the cart. */
  readonly faltan?: boolean
}

/** What the order costs by now, where it was refused because that is more than the page has shown; else null. */
function totalNuevo(causa: unknown): number | null {
  const { code, detalle } = Object(causa)
  return code === 'total_cambiado' ? Number(detalle) : null
}

interface AlPedir {
  /** The form has to be mended first. */
  readonly alFaltarAlgo: () => void
  /** The order may have arrived, or not. */
  readonly alNoOir: () => void
}

/** Sends the order. */
export function useRealizarPedido(formulario: FormularioCheckout, { alFaltarAlgo, alNoOir }: AlPedir) {
  const { clear, removeOrdered } = useCart()
  const { refresh } = useCustomer()
  // Signing up on the way changes who is loaded while the order is being sent.
  const recargarCliente = useRef(refresh)
  useEffect(() => {
    recargarCliente.current = refresh
  }, [refresh])
  // That nobody has answered is told without network.
  useEffect(() => void prepararAvisos(), [])
  const datos = useQueryClient()
  const ir = useNavigate()
  const [ocupado, setOcupado] = useState(false)
  const [realizado, setRealizado] = useState<PedidoRealizado | null>(null)
  const { borrador, entrega, ajustes, horario, pago, items, totales, quien } = formulario
  const { tipo } = borrador

  function impedimento({ punto, comoCliente }: OpcionesDePedido): string | null {
    if (!horario.open) {
      return horario.label === AVISO_PAUSA_EN_LINEA
        ? AVISO_PAUSA_EN_LINEA
        : 'El local está cerrado para pedidos en línea en este momento'
    }
    if (tipo === 'delivery' && ajustes?.delivery_enabled === false) {
      return 'Esta sucursal no ofrece entrega a domicilio. Elige recoger en sucursal.'
    }
    if (tipo === 'pickup' && ajustes?.pickup_enabled === false) {
      return 'Esta sucursal no permite recoger en sucursal.'
    }
    formulario.mostrarErrores()
    const error = primerError(formulario.validar(punto, formulario.invitado && !comoCliente))
    if (error) alFaltarAlgo()
    return error
  }

  /** Keeps what was typed for the next time. Nobody's order waits for it or fails with it. */
  async function guardarDireccion(): Promise<void> {
    if (tipo !== 'delivery' || entrega.guardada || !entrega.texto) return
    try {
      await llamarApiCliente('address', {
        method: 'POST',
        body: {
          address: entrega.texto,
          notes: entrega.referencias || null,
          // The map's guess is good enough for the zones, and not for the pin at the customer's door, unless he has picked it.
          latitude: entrega.elegido?.latitude ?? null,
          longitude: entrega.elegido?.longitude ?? null,
          is_default: formulario.direcciones.length === 0,
        },
      })
    } catch (causa) {
      console.warn('No se guardó la dirección', causa)
    }
  }

  async function realizarPedido(opciones: OpcionesDePedido): Promise<void> {
    // Another tab has ordered it this very moment, and this one is about to show an empty cart.
    if (leerLineas(textoDelCarrito()).length === 0) return
    const motivo = impedimento(opciones)
    if (motivo) return avisar.error(motivo, { sobre: SOBRE_EL_PEDIDO })
    avisar.retirar(SOBRE_EL_PEDIDO)
    const deInvitado = formulario.invitado && !opciones.comoCliente
    const conTarjeta = pago.elegido === 'tarjeta_online'
    const solicitud = {
      ...solicitudPedido({
        tipo,
        sucursal: formulario.sucursales.elegida?.id ?? null,
        direccion: entrega.texto,
        referencias: entrega.referencias,
        punto: opciones.punto,
        notas: borrador.notas,
        lineas: items,
        prueba: quien === 'personal',
        cupon: opciones.cupon ?? formulario.cupon,
        usarSaldo: !deInvitado && totales.saldoAplicado > 0,
      }),
      ...(deInvitado && {
        guest: { name: borrador.nombre.trim(), phone: telefonoDiezDigitos(borrador.telefono) },
      }),
      ...(!conTarjeta && { payment_method: pago.elegido === 'sucursal' ? null : pago.elegido }),
      total_mostrado: opciones.total,
    }
    if (solicitud.guest) guardarInvitado(solicitud.guest)
    setOcupado(true)
    try {
      const enviado = conTarjeta
        ? await pagarConTarjeta(solicitud)
        : await enviarPedido(deInvitado ? 'guest_order' : 'place_order', solicitud)
      if (enviado.url) {
        anotarPago(enviado.p, enviado.platillos)
        return window.location.assign(enviado.url)
      }
      terminar(enviado)
    } catch (causa) {
      const nuevo = totalNuevo(causa)
      if (nuevo !== null) return void pedirPor(nuevo)
      // The service may have refused the restaurant's account: cards are not offered again then.
      if (conTarjeta) void datos.invalidateQueries({ queryKey: ['checkout-info'] })
      avisar.error(
        esErrorDeRed(causa) ? SIN_RESPUESTA : mensajeDeError(causa, 'No se pudo realizar el pedido'),
        {
          sobre: SOBRE_EL_PEDIDO,
          // His session has ended, in another tab or on another device.
          ...(!deInvitado &&
            !leerSesionGuardada() && {
              accion: { texto: 'Iniciar sesión', alPulsar: () => void ir('/entrar?next=/checkout') },
            }),
        },
      )
      alNoOir()
    } finally {
      setOcupado(false)
    }

    async function pedirPor(total: number): Promise<void> {
      void datos.invalidateQueries({ queryKey: ['cotizacion'] })
      void recargarCliente.current()
      const si = await confirmar({
        titulo: `${formulario.envioPorSaber ? 'Con el envío' : 'Ahora'} son ${formatearMoneda(total)}`,
        texto: formulario.envioPorSaber
          ? `Los platillos son ${formatearMoneda(opciones.total)}; el resto es el envío a tu dirección.`
          : `Te mostramos ${formatearMoneda(opciones.total)}, y mientras pedías cambió un precio, terminó una promoción o cambió tu saldo.`,
        accion: `${conTarjeta ? 'Pagar' : 'Pedir por'} ${formatearMoneda(total)}`,
        regreso: 'Revisar mi pedido',
      })
      if (si) await realizarPedido({ ...opciones, total })
    }

    async function pagarConTarjeta(pedido: typeof solicitud): Promise<PedidoEnviado> {
      if (deInvitado) return enviarPedido('guest_stripe_checkout', pedido)
      // Both at once: the page is left afterwards.
      const guardada = guardarDireccion()
      const enviado = await enviarPedido('stripe_checkout', pedido)
      await guardada
      return enviado
    }

    function terminar(enviado: PedidoEnviado): void {
      const faltan = enviado.comoEstaba !== undefined && sinLoPedido(items, enviado.platillos).length > 0
      setRealizado({ ...enviado, faltan, totalMostrado: opciones.total })
      // The cart goes first: as long as another tab finds dishes, it has to find their key too.
      if (faltan) removeOrdered(enviado.platillos)
      else clear()
      olvidarPedidoEnCamino()
      olvidarBorrador()
      if (!deInvitado) {
        // What paid a part of it is spent.
        void guardarDireccion().then(() => recargarCliente.current())
        if (opciones.cupon || formulario.cotizacion?.cupon?.aplicado) guardarCupon('')
      }
      if (enviado.prueba) return
      rastrearEvento(
        'Purchase',
        {
          value: redondearCentavos(Number(enviado.total_a_pagar ?? opciones.total)),
          currency: monedaEmpresa(),
          content_ids: items.map(({ id }) => id),
          num_items: items.reduce((suma, { quantity }) => suma + quantity, 0),
        },
        enviado.order_id,
      )
    }
  }

  return { ocupado, realizado, realizarPedido }
}
