import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { guardarCupon, leerCupon } from '@/core/sitio/cupon.ts'
import { type Cobertura, coberturaEntrega } from '@/ordering/checkout/coberturaEntrega.ts'
import { metodoPagoElegido, opcionesPago } from '@/ordering/checkout/opcionesPago.ts'
import { pideComoInvitado, quienPide } from '@/ordering/checkout/quienPide.ts'
import { totalesDelPedido } from '@/ordering/checkout/totalesDelPedido.ts'
import { type Borrador, useBorrador } from '@/ordering/checkout/useBorrador.ts'
import { useErroresALaVista } from '@/ordering/checkout/useErroresALaVista.ts'
import { type ErroresCheckout, validarCheckout } from '@/ordering/checkout/validarCheckout.ts'
import { ofrece } from '@/ordering/entrega/sucursalQueOfrece.ts'
import { useDireccionDeEntrega } from '@/ordering/entrega/useDireccionDeEntrega.ts'
import { useSucursalDelPedido } from '@/ordering/entrega/useSucursalDelPedido.ts'
import { poligonoZona } from '@/ordering/entrega/zonaDeReparto.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { SIN_DATOS } from '@/site/cliente/Cliente.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'
import { type Cotizacion, useCotizacion } from '@/site/pedidos/useCotizacion.ts'
import { usePreciosDeHoy } from '@/site/pedidos/usePreciosDeHoy.ts'
import { avisar } from '@/ui/avisos.tsx'

export type FormularioCheckout = ReturnType<typeof useFormularioCheckout>

/** What the customer has said of his order, and all that follows from it. */
export function useFormularioCheckout() {
  const empresa = idEmpresaActual() ?? ''
  const { items, subtotal } = useCart()
  const { user, companyId, loading, roleLoading } = useAuth()
  const cliente = useCustomer()
  // Whoever works at another restaurant may be a customer of this one.
  const porSaber = companyId !== null && cliente.isCustomer && !cliente.customer && !cliente.error
  const quien = quienPide({
    hayUsuario: user !== null,
    empresaPersonal: companyId,
    empresaSitio: empresa,
    conCelular: porSaber || Boolean(cliente.customer?.phone),
  })
  const invitado = pideComoInvitado(quien)
  const { customer, addresses, club } = invitado ? SIN_DATOS : cliente

  const [borrador, cambiar] = useBorrador()
  const { tipo } = borrador
  const entrega = useDireccionDeEntrega(borrador, addresses, cambiar)
  const { punto } = entrega
  const sucursales = useSucursalDelPedido(empresa, tipo, punto)
  const { elegida, elegir, deRecoger, todas, estado } = sucursales
  const ajustes = elegida?.ajustes ?? null

  const [cupon, setCupon] = useState(leerCupon)
  const [usarSaldo, setUsarSaldo] = useState(false)
  const respuesta = useCotizacion(estado === 'cargando' ? [] : items, tipo, elegida?.id ?? null, {
    cupon: cupon || null,
    // As the order will be: what an account would take off, a guest is not to read.
    usuario: invitado ? null : (user?.id ?? null),
    punto,
  })
  usePreciosDeHoy(items, respuesta)
  const cotizacion = respuesta.data?.ok ? (respuesta.data as Cotizacion) : null
  const reparten = todas.filter((una) => ofrece('delivery', una))
  const envioPorSaber =
    tipo === 'delivery' && !punto && new Set(reparten.map((una) => una.ajustes?.delivery_fee)).size > 1
  const totales = totalesDelPedido({
    subtotal,
    tipo,
    envio: envioPorSaber ? 0 : (ajustes?.delivery_fee ?? null),
    cotizacion: envioPorSaber ? sinEnvio(cotizacion) : cotizacion,
    club,
    usarSaldo,
  })

  const { data: info } = useQuery({
    queryKey: ['checkout-info', empresa],
    queryFn: () =>
      llamarApiPublica<{ tarjeta_en_linea: boolean; tarjeta_de_prueba?: boolean }>('checkout_info'),
  })
  const preferida = customer?.preferred_payment ?? null
  const contextoPago = {
    tarjetaEnLinea:
      // What a balance pays in full leaves nothing for a card.
      totales.total > 0 &&
      (info?.tarjeta_en_linea === true || (quien === 'personal' && info?.tarjeta_de_prueba === true)),
    // A welcome is offered together with the card: whoever turns back on the payment page still has both.
    hayPromo: totales.descuento > 0 && !cotizacion?.cupon?.bienvenida,
    preferida,
  }

  // The backend may know the branches' zones as they have been drawn since this page was opened.
  const cotizada = tipo === 'delivery' && punto && !respuesta.isPlaceholderData ? cotizacion?.branch_id : null
  useEffect(() => {
    if (cotizada && todas.some(({ id }) => id === cotizada)) elegir(cotizada)
  }, [cotizada, todas, elegir])

  const soloRecoger = ajustes?.delivery_enabled === false && ajustes.pickup_enabled !== false
  const soloEntrega = ajustes?.pickup_enabled === false && ajustes.delivery_enabled !== false
  const tipoForzado =
    tipo === 'delivery' && soloRecoger ? 'pickup' : tipo === 'pickup' && soloEntrega ? 'delivery' : null
  const forzarTipo = useEffectEvent(() => {
    if (!tipoForzado) return
    cambiar({ tipo: tipoForzado, pago: null })
    // Whoever has asked for a delivery must not come upon an order to pick up.
    if (tipoForzado === 'pickup') {
      avisar.alerta('Esta sucursal no ofrece entrega a domicilio. Elige recoger en sucursal.')
    }
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: done once for each change of what the branch offers.
  useEffect(() => forzarTipo(), [tipoForzado])

  const faltaElegirSucursal = tipo === 'pickup' && todas.length > 1 && !deRecoger
  const coberturaDe = (lugar: Punto | null): Cobertura => {
    // Without the branches it would say that none delivers.
    if (estado !== 'lista') return tipo === 'delivery' ? 'sin_ubicar' : 'no_aplica'
    const zonas = reparten.map(({ delivery_zone }) => poligonoZona(delivery_zone))
    return coberturaEntrega({ tipo, punto: lugar, zonas })
  }
  /** Of the branch that brings it there. Before the address is known there may be several. */
  const minimoPara = (lugar: Punto | null): number => {
    const quien = lugar ? sucursales.queCubre(lugar) : reparten.length === 1 ? reparten[0] : null
    return Number(quien?.ajustes?.delivery_min_order ?? 0)
  }
  const validar = (lugar: Punto | null, comoInvitado = invitado): ErroresCheckout =>
    validarCheckout({
      invitado: comoInvitado,
      nombre: borrador.nombre,
      telefono: borrador.telefono,
      tipo,
      faltaElegirSucursal,
      direccion: entrega.texto,
      cobertura: coberturaDe(lugar),
      seRecoge: sucursales.seOfrece('pickup'),
      subtotal,
      minimo: minimoPara(lugar),
      formatear: formatearMoneda,
    })
  const [conErrores, mostrarErrores] = useErroresALaVista()
  const cobertura = coberturaDe(punto)

  return {
    items,
    subtotal,
    quien,
    invitado,
    /** It is not known yet who has signed in, nor which branches there are. */
    cargando: loading || roleLoading || porSaber || estado !== 'lista',
    borrador,
    cambiar,
    cambiarTipo(nuevo: Borrador['tipo']) {
      if (nuevo !== tipo) cambiar({ tipo: nuevo, pago: null })
    },
    entrega,
    direcciones: addresses,
    cobertura,
    sucursales,
    ajustes,
    minimo: minimoPara(punto),
    horario: sucursales.horarioDe(elegida),
    pago: {
      opciones: opcionesPago(tipo, contextoPago),
      elegido: metodoPagoElegido(tipo, borrador.pago ?? preferida, contextoPago),
      /** Cards are taken, but not for what a promotion has made cheaper. */
      sinTarjetaPorPromo: contextoPago.tarjetaEnLinea && contextoPago.hayPromo,
    },
    cotizacion,
    cotizando: respuesta.isPlaceholderData,
    /** Why there is no price from the backend. */
    problema: respuesta.error
      ? mensajeDeError(respuesta.error, 'No se pudo calcular el total')
      : respuesta.data && !cotizacion
        ? nombrarPlatillo(respuesta.data.error, items[respuesta.data.renglon ?? -1]?.name) ||
          'No se pudo calcular el total'
        : null,
    totales,
    /** Its price depends on the branch, and that on the address. */
    envioPorSaber,
    club,
    cupon,
    aplicarCupon(texto: string) {
      const limpio = texto.trim().toUpperCase()
      guardarCupon(limpio)
      setCupon(limpio)
    },
    usarSaldo,
    setUsarSaldo,
    validar,
    errores: conErrores ? validar(punto) : {},
    mostrarErrores,
  }
}

const sinEnvio = (cotizacion: Cotizacion | null): Cotizacion | null =>
  cotizacion && { ...cotizacion, envio: 0, total_a_pagar: cotizacion.total_a_pagar - cotizacion.envio }

/** The backend has no name for a dish that was deleted; the cart has. */
const nombrarPlatillo = (problema?: string, nombre = 'Algo del pedido'): string | undefined =>
  problema?.replace('Algo del pedido', () => nombre)
