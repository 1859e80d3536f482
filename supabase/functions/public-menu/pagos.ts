import { comoServicio } from '../_comun/backend.ts'
import { devolverPago } from '../_comun/confirmarPago.ts'
import { avisarCompra } from '../_comun/conversiones.ts'
import { anotarProblema } from '../_comun/integraciones.ts'
import { reprobarIntegracion } from '../_comun/probarIntegracion.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerSesion, revisarPago, revisarPagos, soltarPerdida, soltarSesion } from '../_comun/revisarPagos.ts'
import { Rechazo } from '../_comun/servir.ts'
import { sinEsperar } from '../_comun/sinEsperar.ts'
import {
  cuentaParaCobrar,
  enMonedas,
  pedirATarjetas,
  RechazoDeTarjetas,
  type SesionDePago,
} from '../_comun/tarjetas.ts'
import { type Accion, comoCliente, compradorDe, type Encargo, exigirUsuario } from './Encargo.ts'
import { soltarPago, soltarPagos } from './pagosAbiertos.ts'
import { quienPrueba } from './pedidos.ts'

interface Pago {
  /** The payment's secret, with which the payer comes back. */
  readonly p: string
  readonly monto: number
  readonly moneda: string
  readonly restaurante: string
  readonly vence_at: string
  readonly sesion_pago: string | null
  readonly pagado: boolean
}

interface Regreso {
  readonly sesion_pago: string | null
  readonly pagado: boolean
  readonly order_id: string | null
  readonly public_token: string | null
  readonly amount: number
  /** The restaurant's own people are trying their site. */
  readonly prueba: boolean
}

/** Paying by card before the order is made, and taking it back. */
export const accionesDePagos: Readonly<Record<string, Accion>> = {
  checkout_info,
  guest_stripe_checkout: async (encargo) => abrirPago(encargo, null, await quienPrueba(encargo)),
  stripe_checkout: async (encargo) => abrirPago(encargo, await exigirUsuario(encargo), null),
  guest_checkout_status: (encargo) => volverDePagar(encargo, null),
  checkout_status: async (encargo) => volverDePagar(encargo, await exigirUsuario(encargo)),
  pago_cancelado,
  cancel_order,
}

/** The most that a visitor waits for other people's payments to be looked after. */
const PACIENCIA_MS = 1_000

const sinTarjeta = new Rechazo('El restaurante no cobra con tarjeta en línea: elige otra forma de pago')

const trabajaAqui = (p_company: string, p_usuario: string): Promise<boolean> =>
  respuestaDe(comoServicio().rpc('trabaja_en', { p_company, p_usuario }))

async function checkout_info({ empresa }: Encargo): Promise<object> {
  const cuenta = await cuentaParaCobrar(empresa)
  if (!cuenta) sinEsperar(reprobarIntegracion(empresa, 'stripe'))
  if (cuenta) {
    await Promise.race([
      revisarPagos(empresa).catch((causa) => console.error(causa)),
      new Promise((seguir) => setTimeout(seguir, PACIENCIA_MS)),
    ])
  }
  return {
    tarjeta_en_linea: cuenta !== null && !cuenta.dePrueba,
    // The restaurant's own people try it.
    ...(cuenta?.dePrueba && { tarjeta_de_prueba: true }),
  }
}

/** Leads to the page where the order is paid: pressed twice or in two tabs, to the same one. */
async function abrirPago(encargo: Encargo, usuario: string | null, prueba: string | null): Promise<object> {
  const { empresa, cuerpo, visitante, pagina } = encargo
  const cuenta = await cuentaParaCobrar(empresa)
  // Any stranger knows the service's trial cards: his meal would be cooked, and no money come.
  const esDeTodos = cuenta && (!cuenta.dePrueba || (prueba && (await trabajaAqui(empresa, prueba))))
  if (!esDeTodos) throw sinTarjeta
  const iniciar = () =>
    respuestaDe<Pago>(
      comoServicio().rpc('iniciar_pago_web', {
        p_company: empresa,
        p_solicitud: cuerpo,
        p_usuario: usuario,
        p_visitante: visitante,
        p_prueba_de: prueba,
      }),
    )
  await soltarPagos(encargo, usuario, true)
  const sitio = await sitioDeRegreso(empresa, cuerpo.origin ?? pagina)
  const regreso = ({ p }: Pago) =>
    `${sitio}/checkout/gracias?${new URLSearchParams({ p, ...(!usuario && { g: '1' }) })}`

  let pago = await iniciar()
  if (pago.pagado) return { url: regreso(pago), p: pago.p }
  if (pago.sesion_pago) {
    const sesion = await leerSesion(empresa, pago.sesion_pago).catch((causa) => {
      // The restaurant has left the account in which it was opened.
      if (causa instanceof RechazoDeTarjetas && causa.deOtraCuenta) return null
      throw causa
    })
    if (sesion?.url && sesion.status === 'open') return { url: sesion.url, p: pago.p }
    if (sesion?.status === 'complete') return { url: regreso(pago), p: pago.p }
    await (sesion ? soltarSesion : soltarPerdida)(empresa, pago.sesion_pago)
    pago = await iniciar()
  }
  const sesion = await pedirATarjetas<SesionDePago>(cuenta, 'checkout/sessions', {
    clave: crypto.randomUUID(),
    datos: {
      mode: 'payment',
      // Other ways to pay may take days, and the kitchen would wait for them.
      'payment_method_types[0]': 'card',
      'line_items[0][quantity]': 1,
      'line_items[0][price_data][currency]': pago.moneda.toLowerCase(),
      'line_items[0][price_data][unit_amount]': enMonedas(pago.monto, pago.moneda),
      'line_items[0][price_data][product_data][name]': `Pedido en ${pago.restaurante}`,
      client_reference_id: pago.p,
      expires_at: Math.floor(Date.parse(pago.vence_at) / 1000),
      success_url: regreso(pago),
      // The page itself says that the payment is over: a link of ours that led on to a restaurant's own domain would vouch for
      // whatever stands there.
      cancel_url: `${sitio}/checkout?${new URLSearchParams({ cancelado: '1', p: pago.p })}`,
    },
  }).catch(async (causa) => {
    if (!(causa instanceof RechazoDeTarjetas && causa.deLaLlave)) throw causa
    await anotarProblema(empresa, 'stripe', 'llave_rechazada')
    throw sinTarjeta
  })
  const valida = await respuestaDe<string | null>(
    comoServicio().rpc('anotar_sesion_de_pago', {
      p_p: pago.p,
      p_sesion: sesion.id,
      p_funciones: Deno.env.get('SUPABASE_URL'),
    }),
  )
  if (!valida) throw new Rechazo('Tu pedido cambió mientras se abría el pago. Vuelve a intentarlo.')
  return { url: valida === sesion.id ? sesion.url : (await leerSesion(empresa, valida)).url, p: pago.p }
}

/** The restaurant's site that the payer comes from, or else its own one: never just any address that the request names. */
async function sitioDeRegreso(empresa: string, origen: unknown): Promise<string> {
  const pedido = URL.parse(typeof origen === 'string' ? origen : '')
  const host = await respuestaDe<string>(
    comoServicio().rpc('sitio_de_regreso', { p_company: empresa, p_host: pedido?.host ?? '' }),
  )
  if (host === pedido?.host && /^https?:$/.test(pedido.protocol)) return pedido.origin
  if (!host.endsWith('.localhost')) return `https://${host}`
  return `http://${host}:${new URL(Deno.env.get('SUPABASE_URL') ?? '').port}`
}

/**
 * Frees the balance and the welcome coupon of whoever gave up paying, for another way to pay. It may have been paid all the
 * same: two tabs lead to one payment page.
 */
async function pago_cancelado({ empresa, busqueda }: Encargo): Promise<object> {
  return { ok: true, ...(await soltarPago(empresa, busqueda.get('p') ?? '')) }
}

/** The order of a payer who comes back. Whatever has become of the notice, the service itself is asked. */
async function volverDePagar(encargo: Encargo, usuario: string | null): Promise<object> {
  const { empresa, busqueda } = encargo
  const pago = await respuestaDe<Regreso | null>(
    comoServicio().rpc('pago_de_regreso', {
      p_company: empresa,
      p_p: busqueda.get('p') ?? '',
      p_usuario: usuario,
    }),
  )
  if (!pago) throw new Rechazo('No se conoce ese pago', { estado: 404 })
  const { pagado, sesion_pago } = pago
  const pedido = pagado ? pago : sesion_pago ? await revisarPago(empresa, sesion_pago) : null
  const { order_id = null, public_token = null } = pedido ?? {}
  if (order_id) avisarCompra(empresa, order_id, compradorDe(encargo))
  // Paid and settled without an order, so none will come: the managers have a note of it.
  return {
    order_id,
    public_token,
    amount: pago.amount,
    prueba: pago.prueba,
    ...(pedido && !order_id && { sin_pedido: true }),
  }
}

async function cancel_order(encargo: Encargo): Promise<object> {
  const { sesiones, devuelto } = await comoCliente<{
    readonly sesiones: readonly string[]
    readonly devuelto: number | null
  }>(encargo, 'cliente_cancelar', { p_order: encargo.cuerpo.id ?? null })
  // What does not go back at once is tried again, and the managers have a note of it.
  await Promise.all(
    sesiones.map((sesion) => devolverPago(encargo.empresa, sesion).catch((causa) => console.error(causa))),
  )
  return { ok: true, devuelto }
}
