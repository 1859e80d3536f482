import {
  anotarRespuesta,
  type Integracion,
  LlaveRechazada,
  leerIntegracion,
  rechazaLaLlave,
} from './integraciones.ts'
import { pedirAServicio } from './pedirAServicio.ts'
import { Rechazo } from './servir.ts'

/** What a card terminal charged a guest. */
export interface CobroDeTerminal {
  readonly id: string
  readonly fecha: string
  readonly estado: string
  /** The terminal's serial number, by which its branch is known. */
  readonly terminal: string | null
  readonly tipo: string
  readonly marca: string | null
  readonly monto: number
  readonly comision: number
  readonly reembolsado: number
}

/** What the restaurant paid with its own card. */
export interface CargoDeTarjeta {
  readonly id: string
  readonly fecha: string
  readonly estado: string
  readonly comercio: string | null
  readonly monto: number
  readonly reembolsado: number
}

/** The service that a restaurant's terminals and its card belong to. */
export interface ServicioDeCobros {
  cobros(desde: Date): Promise<CobroDeTerminal[]>
  cargos(desde: Date): Promise<CargoDeTarjeta[]>
}

/** A payment in the service's own words, as far as anybody here asks. */
export interface Pago {
  readonly id: number | string
  readonly status: string
  readonly date_created: string
  readonly date_approved?: string | null
  readonly operation_type?: string
  readonly payment_type_id?: string
  readonly payment_method_id?: string
  readonly collector_id?: number | string
  readonly payer?: { readonly id?: number | string | null } | null
  readonly description?: string | null
  readonly statement_descriptor?: string | null
  readonly transaction_amount: number
  readonly transaction_amount_refunded?: number
  readonly fee_details?: readonly { readonly amount: number; readonly fee_payer?: string }[]
  readonly transaction_details?: { readonly net_received_amount?: number }
  readonly point_of_interaction?: {
    readonly type?: string
    readonly device?: { readonly serial_number?: string }
  }
}

interface Cuenta {
  readonly url: string
  readonly llave: string
}

const SERVICIO = 'https://api.mercadopago.com'
const CON_TARJETA = ['credit_card', 'debit_card', 'prepaid_card']
const POR_PAGINA = 100
const A_LA_VEZ = 6
/** The service gives no more of one search than this. */
const MAXIMO = 10_000

/**
 * The restaurant's account, at the service's address or the one in `MERCADOPAGO_URL`; null when it is not complete. The
 * demo's restaurants have theirs at the server, which stands in for the service.
 */
export function cuentaDeCobros(empresa: string, { config, llaves }: Integracion): Cuenta | null {
  const { env } = Deno
  const propia = llaves.access_token
  const dePrueba = !propia && config.account_id === 'prueba' ? env.get('COBROS_DE_PRUEBA') : undefined
  const llave = dePrueba ? `${env.get('TARJETAS_DE_PRUEBA_LLAVE')}/${empresa}` : propia
  return llave ? { url: dePrueba ?? env.get('MERCADOPAGO_URL') ?? SERVICIO, llave } : null
}

export async function abrirMercadoPago(empresa: string): Promise<ServicioDeCobros> {
  const guardada = await leerIntegracion(empresa, 'mercadopago')
  const cuenta = guardada?.encendida ? cuentaDeCobros(empresa, guardada) : null
  if (!cuenta) throw new Rechazo('Conecta Mercado Pago en Integraciones')
  const { id } = await pedir<{ readonly id: number | string }>(cuenta, 'users/me').catch(async (causa) => {
    if (guardada && causa instanceof LlaveRechazada) {
      await anotarRespuesta(empresa, 'mercadopago', guardada, true)
    }
    throw causa
  })
  if (guardada) await anotarRespuesta(empresa, 'mercadopago', guardada, false)
  const yo = String(id)
  // Whether the service heeds who pays or collects is looked at again: a sale must not become an expense.
  return {
    cobros: async (desde) =>
      (await buscar(cuenta, desde, { 'collector.id': yo })).filter(esDe(yo)).map(cobroDe),
    cargos: async (desde) =>
      (await buscar(cuenta, desde, { 'payer.id': yo })).filter(loPago(yo)).map(cargoDe),
  }
}

const cobradoPor = ({ collector_id }: Pago, yo: string) => String(collector_id ?? yo) === yo
const conTarjeta = ({ payment_type_id = '' }: Pago) => CON_TARJETA.includes(payment_type_id)
/** Payments on a page or by a code need no terminal. */
const enTerminal = ({ operation_type, point_of_interaction }: Pago) =>
  operation_type === 'pos_payment' || point_of_interaction?.type === 'POINT'

const esDe = (yo: string) => (pago: Pago) => cobradoPor(pago, yo) && conTarjeta(pago) && enTerminal(pago)
const loPago = (yo: string) => (pago: Pago) =>
  !cobradoPor(pago, yo) && String(pago.payer?.id) === yo && conTarjeta(pago)

const comunes = (pago: Pago) => ({
  id: String(pago.id),
  fecha: pago.date_approved ?? pago.date_created,
  estado: pago.status,
  monto: pago.transaction_amount,
  reembolsado: pago.transaction_amount_refunded ?? 0,
})

function comisionDe({ fee_details, transaction_amount, transaction_details }: Pago): number {
  if (fee_details) {
    const suyas = fee_details.filter(({ fee_payer }) => fee_payer !== 'payer')
    return suyas.reduce((suma, { amount }) => suma + amount, 0)
  }
  return Math.max(transaction_amount - (transaction_details?.net_received_amount ?? transaction_amount), 0)
}

const cobroDe = (pago: Pago): CobroDeTerminal => ({
  ...comunes(pago),
  terminal: pago.point_of_interaction?.device?.serial_number ?? null,
  tipo: pago.payment_type_id ?? '',
  // "debvisa" is a debit card of Visa.
  marca: pago.payment_method_id?.replace(/^deb/, '') ?? null,
  comision: comisionDe(pago),
})

const cargoDe = (pago: Pago): CargoDeTarjeta => ({
  ...comunes(pago),
  comercio: pago.statement_descriptor || pago.description || null,
})

interface Pagina {
  readonly results: readonly Pago[]
  readonly paging: { readonly total: number }
}

async function buscar(
  cuenta: Cuenta,
  desde: Date,
  de: Readonly<Record<string, string>>,
  hasta = new Date(),
): Promise<readonly Pago[]> {
  // From the oldest to this moment: what is paid meanwhile moves nothing to another page.
  const busqueda = {
    ...{ sort: 'date_created', criteria: 'asc', range: 'date_created' },
    ...{ begin_date: desde.toISOString(), end_date: hasta.toISOString() },
    ...de,
  }
  const leer = (lugar: number) => {
    const paginado = { ...busqueda, limit: String(POR_PAGINA), offset: String(lugar) }
    return pedir<Pagina>(cuenta, `v1/payments/search?${new URLSearchParams(paginado)}`)
  }
  const { results, paging } = await leer(0)
  if (paging.total > MAXIMO) {
    const mitad = (desde.getTime() + hasta.getTime()) / 2
    return [
      ...(await buscar(cuenta, desde, de, new Date(mitad))),
      ...(await buscar(cuenta, new Date(mitad + 1), de, hasta)),
    ]
  }
  const pagos = [...results]
  for (let lugar = POR_PAGINA; lugar < paging.total; lugar += POR_PAGINA * A_LA_VEZ) {
    const lugares = Array.from({ length: A_LA_VEZ }, (_, n) => lugar + n * POR_PAGINA)
    const paginas = await Promise.all(lugares.filter((uno) => uno < paging.total).map(leer))
    pagos.push(...paginas.flatMap((pagina) => pagina.results))
  }
  return pagos
}

const SIN_RESPUESTA = 'Mercado Pago no contestó. Intenta más tarde.'

async function pedir<T>({ url, llave }: Cuenta, ruta: string): Promise<T> {
  const respuesta = await pedirAServicio('mercadopago', `${url}/${ruta}`, {
    headers: { authorization: `Bearer ${llave}` },
  }).catch((causa: unknown) => {
    console.error(causa)
    throw new Rechazo(SIN_RESPUESTA)
  })
  if (respuesta.ok) return (await respuesta.json()) as T
  // Never in the service's own words: some repeat the key that they refuse.
  console.error(`mercadopago answered ${respuesta.status}`)
  throw rechazaLaLlave(respuesta.status)
    ? new LlaveRechazada('Mercado Pago no aceptó la llave guardada. Revísala en Integraciones.')
    : new Rechazo(SIN_RESPUESTA)
}
