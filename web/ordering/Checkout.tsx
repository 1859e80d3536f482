import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { monedaEmpresa } from '@/core/empresa/empresaActual.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { SIN_PEDIDOS_EN_LINEA } from '@/core/pedidos/estadoHorarioWeb.ts'
import { AsistenteDePedido, type PasoCheckout } from '@/ordering/checkout/AsistenteDePedido.tsx'
import { PaginaDePedido } from '@/ordering/checkout/PaginaDePedido.tsx'
import { PantallaPedidoRealizado } from '@/ordering/checkout/PantallaPedidoRealizado.tsx'
import { PedidoQueLlego } from '@/ordering/checkout/PedidoQueLlego.tsx'
import { SOBRE_EL_PEDIDO } from '@/ordering/checkout/pedidoEnCamino.ts'
import { SinPedido } from '@/ordering/checkout/SinPedido.tsx'
import { useFormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { usePagoPendiente } from '@/ordering/checkout/usePagoPendiente.ts'
import { usePedidoSinRespuesta } from '@/ordering/checkout/usePedidoSinRespuesta.ts'
import { useRealizarPedido } from '@/ordering/checkout/useRealizarPedido.ts'
import { useRegistroAlPedir } from '@/ordering/checkout/useRegistroAlPedir.ts'
import { primerError } from '@/ordering/checkout/validarCheckout.ts'
import { useAvisoDeCobertura } from '@/ordering/entrega/useAvisoDeCobertura.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import type { CartLine } from '@/site/carrito/Carrito.ts'
import { EVENTO_GUIA_DOMICILIO, guiaEnCurso } from '@/site/guia/guiaEnCurso.ts'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'
import { seoDePagina } from '@/site/seo/seoDePagina.ts'
import { useSeo } from '@/site/seo/useSeo.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useMovil } from '@/ui/useMovil.ts'

/** Turns the cart into an order. */
export default function Checkout() {
  const pagado = usePagoPendiente()
  const movil = useMovil()
  const [paso, setPaso] = useState<PasoCheckout>('tipo')
  const formulario = useFormularioCheckout()
  const { cambiarTipo, cobertura, entrega, items, subtotal } = formulario
  const { hallado, preguntar } = usePedidoSinRespuesta({ alPagar: true })
  const { realizado, realizarPedido, ...envio } = useRealizarPedido(formulario, {
    alFaltarAlgo: () => setPaso('tipo'),
    alNoOir: preguntar,
  })
  useSeo({ ...seoDePagina('/checkout'), ...(realizado && { title: '¡Pedido realizado!' }) })
  const registro = useRegistroAlPedir(formulario, realizarPedido)
  useAvisoDeCobertura(formulario)
  useInicioDelPedido(items, subtotal)

  const mostrarDomicilio = useEffectEvent(() => {
    cambiarTipo('delivery')
    setPaso('tipo')
  })
  useEffect(() => {
    const alPedirlo = () => mostrarDomicilio()
    window.addEventListener(EVENTO_GUIA_DOMICILIO, alPedirlo)
    return () => window.removeEventListener(EVENTO_GUIA_DOMICILIO, alPedirlo)
  }, [])

  const ubicarSiFalta = async (): Promise<Punto | null> =>
    cobertura === 'sin_ubicar' && entrega.texto ? entrega.ubicar() : entrega.punto

  async function confirmar(): Promise<void> {
    const punto = await ubicarSiFalta()
    await (registro.registrando
      ? registro.crearCuentaYPedir(punto)
      : realizarPedido({ punto, total: registro.total }))
  }

  async function revisar(): Promise<boolean> {
    const error = primerError(formulario.validar(await ubicarSiFalta()))
    formulario.mostrarErrores()
    if (error) avisar.error(error, { sobre: SOBRE_EL_PEDIDO })
    else avisar.retirar(SOBRE_EL_PEDIDO)
    return error === null
  }

  if (realizado) return <PantallaPedidoRealizado pedido={realizado} />
  if (items.length === 0) return <SinPedido titulo="Tu carrito está vacío" />
  if (!modosDePedir()) return <SinPedido titulo={SIN_PEDIDOS_EN_LINEA} />
  const pasos = {
    formulario,
    registro,
    ocupado: envio.ocupado || registro.ocupado,
    confirmar: () => void confirmar(),
  }
  return (
    <div className="sitio self-start">
      {pagado && <PedidoQueLlego pedido={pagado} />}
      {hallado && <PedidoQueLlego pedido={hallado} />}
      {movil ? (
        <AsistenteDePedido {...pasos} paso={paso} onPaso={setPaso} revisar={revisar} />
      ) : (
        <PaginaDePedido {...pasos} />
      )}
    </div>
  )
}

/** Counts once that somebody is about to order. */
function useInicioDelPedido(lineas: readonly CartLine[], value: number): void {
  const contado = useRef(false)
  useEffect(() => {
    if (contado.current || lineas.length === 0 || guiaEnCurso()) return
    contado.current = true
    rastrearEvento('InitiateCheckout', {
      value,
      currency: monedaEmpresa(),
      num_items: lineas.reduce((suma, { quantity }) => suma + quantity, 0),
      content_ids: lineas.map(({ id }) => id),
    })
  })
}
