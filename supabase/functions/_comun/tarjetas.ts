import { comoServicio } from './backend.ts'
import {
  abrirLlaves,
  anotarProblema,
  type Integracion,
  leerIntegracion,
  rechazaLaLlave,
} from './integraciones.ts'
import { pedirAServicio } from './pedirAServicio.ts'
import { respuestaDe } from './respuestaDe.ts'
import { Rechazo } from './servir.ts'

/** An account with the card service that collects a restaurant's payments. */
export interface CuentaDeTarjetas {
  readonly url: string
  readonly llave: string
  /** The restaurant's account, where the platform's key speaks for it. */
  readonly ligada: string | null
  /** By this its notices are known. */
  readonly firma: string
  /** Its pages take the service's public trial cards, and no money. */
  readonly dePrueba: boolean
}

/** A payment page, as the service tells about it. */
export interface SesionDePago {
  readonly id: string
  readonly status: 'open' | 'complete' | 'expired'
  readonly payment_status: string
  readonly amount_total: number
  readonly currency: string
  readonly client_reference_id: string | null
  readonly payment_intent: string | null
  readonly url: string | null
}

const SERVICIO = 'https://api.stripe.com'
/** Accounts with such names are the demo's: the server stands in for the service, and no money moves. */
const DE_PRUEBA = 'acct_prueba_'
const esDePrueba = (llave: string): boolean => /^(sk|rk)_test_/.test(llave)

/** The platform's own account, or the one that stands in for it on this machine. Null: there is none. */
export function cuentaDePlataforma(ligada: string): CuentaDeTarjetas | null {
  const deEntorno = (url: string | undefined, llave?: string, firma?: string): CuentaDeTarjetas | null =>
    url && llave && firma ? { url, llave, firma, ligada, dePrueba: esDePrueba(llave) } : null
  const { env } = Deno
  return ligada.startsWith(DE_PRUEBA)
    ? deEntorno(
        env.get('TARJETAS_DE_PRUEBA'),
        env.get('TARJETAS_DE_PRUEBA_LLAVE'),
        env.get('TARJETAS_DE_PRUEBA_FIRMA'),
      )
    : deEntorno(env.get('STRIPE_URL') ?? SERVICIO, env.get('STRIPE_LLAVE'), env.get('STRIPE_FIRMA'))
}

/** Who collects the restaurant's next card payment; null when it takes none, or when the service refuses its account. */
export async function cuentaParaCobrar(empresa: string): Promise<CuentaDeTarjetas | null> {
  const guardada = await leerIntegracion(empresa, 'stripe')
  if (!guardada?.encendida || guardada.problema === 'llave_rechazada') return null
  const cuenta = cuentaDeIntegracion(guardada)
  const problema = cuenta?.dePrueba ? 'de_prueba' : null
  if (problema !== (guardada.problema ?? null)) await anotarProblema(empresa, 'stripe', problema)
  return cuenta
}

/**
 * Who has collected its card payments, today's account first: what was begun is finished also after the restaurant has
 * switched them off, or changed its account while somebody was paying.
 */
export async function cuentasDeTarjetas(empresa: string): Promise<readonly CuentaDeTarjetas[]> {
  const guardadas = await respuestaDe<
    readonly { readonly config: Integracion['config']; readonly llaves: Readonly<Record<string, string>> }[]
  >(comoServicio().rpc('cuentas_de_tarjetas', { p_company: empresa }))
  const cuentas = await Promise.all(
    guardadas.map(async ({ config, llaves }) =>
      cuentaDeIntegracion({ config, llaves: await abrirLlaves(empresa, 'stripe', llaves) }),
    ),
  )
  return cuentas.filter((cuenta) => cuenta !== null)
}

/** Does something with a payment in the account that it was opened with: the others do not know it, or let nobody in. */
export async function enSuCuenta<T>(
  empresa: string,
  hacer: (cuenta: CuentaDeTarjetas) => Promise<T>,
): Promise<T> {
  let rechazo = new RechazoDeTarjetas(401, 'no_account')
  let primero = true
  for (const cuenta of await cuentasDeTarjetas(empresa)) {
    try {
      return await hacer(cuenta)
    } catch (causa) {
      if (!(causa instanceof RechazoDeTarjetas && causa.deOtraCuenta)) throw causa
      // Where one of them lets nobody in, nobody knows that the payment is in none.
      if (primero || causa.codigo !== NO_EXISTE) rechazo = causa
      primero = false
    }
  }
  throw rechazo
}

/**
 * An account whose notices cannot be checked counts as none: the order of somebody who closes the page after paying would
 * never reach the kitchen.
 */
export function cuentaDeIntegracion(
  guardada: Pick<Integracion, 'config' | 'llaves'>,
): CuentaDeTarjetas | null {
  const { account_id: ligada } = guardada.config
  if (typeof ligada === 'string' && ligada !== '') return cuentaDePlataforma(ligada)
  const { secret_key: llave, webhook_secret: firma } = guardada.llaves
  return llave && firma
    ? {
        url: Deno.env.get('STRIPE_URL') ?? SERVICIO,
        llave,
        firma,
        ligada: null,
        dePrueba: esDePrueba(llave),
      }
    : null
}

/** What the service refuses, by the code that it gives. */
export class RechazoDeTarjetas extends Error {
  readonly codigo: string
  /** The account does not know what it was asked about, or its key does not open it any more. */
  readonly deOtraCuenta: boolean
  readonly deLaLlave: boolean
  constructor(estado: number, codigo: string) {
    super(`The card service refused: ${codigo}`)
    this.codigo = codigo
    this.deOtraCuenta = [401, 403, 404].includes(estado)
    this.deLaLlave = rechazaLaLlave(estado)
  }
}
export const NO_EXISTE = 'resource_missing'

interface Envio {
  readonly datos: Readonly<Record<string, string | number>>
  /** Sent again under the same key, it is done once. */
  readonly clave: string
}

/** Asks the card service, or with `envio` has it do something. */
export async function pedirATarjetas<T>(
  { url, llave, ligada }: CuentaDeTarjetas,
  ruta: string,
  envio?: Envio,
): Promise<T> {
  const respuesta = await pedirAServicio('The card service', `${url}/v1/${ruta}`, {
    method: envio ? 'POST' : 'GET',
    headers: {
      authorization: `Bearer ${llave}`,
      ...(ligada && { 'stripe-account': ligada }),
      ...(envio && {
        'content-type': 'application/x-www-form-urlencoded',
        'idempotency-key': envio.clave,
      }),
    },
    ...(envio && {
      body: new URLSearchParams(
        Object.fromEntries(Object.entries(envio.datos).map(([nombre, valor]) => [nombre, String(valor)])),
      ).toString(),
    }),
  })
  const dicho: unknown = await respuesta.json().catch(() => null)
  const cuerpo = Object(dicho)
  // Never in the service's own words: some repeat the key that they refuse.
  if (!respuesta.ok)
    throw new RechazoDeTarjetas(respuesta.status, String(cuerpo.error?.code ?? respuesta.status))
  if (!dicho) throw new Error('The card service answered without a word')
  return cuerpo
}

const SIN_CENTAVOS = new Set('BIF CLP DJF GNF JPY KMF KRW MGA PYG RWF UGX VND VUV XAF XOF XPF'.split(' '))
const partes = (moneda: string): number => (SIN_CENTAVOS.has(moneda.toUpperCase()) ? 1 : 100)
/** The service counts in the smallest coin. */
export const enMonedas = (monto: number, moneda: string): number => Math.round(monto * partes(moneda))
export const deMonedas = (monedas: number, moneda: string): number => monedas / partes(moneda)

const VIGENCIA_S = 300

/** What a notice says, when it was signed by the service a moment ago with one of these secrets. */
export async function leerAviso<T>(
  cuerpo: string,
  firmas: string | null,
  secretos: readonly string[],
): Promise<T> {
  const datos = (firmas ?? '').split(',').map((parte) => parte.trim().split('='))
  const segundo = datos.find(([nombre]) => nombre === 't')?.[1] ?? ''
  const firmado = new TextEncoder().encode(`${segundo}.${cuerpo}`)
  const recibidas = datos
    .filter(([nombre, valor = '']) => nombre === 'v1' && /^([\da-f]{2}){32}$/.test(valor))
    .map(([, valor = '']) => Uint8Array.from(valor.match(/../g) ?? [], (par) => Number.parseInt(par, 16)))
  const validas = await Promise.all(
    secretos.map(async (secreto) => {
      const llave = await crypto.subtle.importKey(
        'raw',
        new TextEncoder().encode(secreto),
        { name: 'HMAC', hash: 'SHA-256' },
        false,
        ['verify'],
      )
      return Promise.all(recibidas.map((firma) => crypto.subtle.verify('HMAC', llave, firma, firmado)))
    }),
  )
  const reciente = Math.abs(Date.now() / 1000 - Number(segundo)) < VIGENCIA_S
  if (!reciente || !validas.flat().includes(true)) throw new Rechazo('El aviso no trae la firma del servicio')
  return JSON.parse(cuerpo)
}
