import { dejarEnBuzon } from './buzon.ts'
import { pedirAServicio } from './pedirAServicio.ts'
import { Rechazo } from './servir.ts'

export interface Aviso {
  readonly titulo: string
  readonly texto: string
  /** The page of the restaurant's site that opens when the notice is tapped. */
  readonly ruta: string
  /** A phone that gets the same notice again shows it once. */
  readonly clave: string
  /**
   * For how long it is true. A phone that was off gets nothing after that: the service would keep it for four weeks, and "solo por
   * hoy" bring guests for an offer that has ended.
   */
  readonly horas: number
}

/** `muerto`: that phone no longer has the app. `sinServicio`: the service takes nothing at the moment, for whatever phone. */
export type Entrega = 'entregado' | 'muerto' | 'fallo' | 'sinServicio'

/** Sends a notice to the phone with this token. */
export type Cartero = (token: string, aviso: Aviso) => Promise<Entrega>

interface CuentaDeServicio {
  readonly project_id: string
  readonly client_email: string
  readonly private_key: string
  readonly token_uri: string
}

export const SIN_CONFIGURAR = 'Revisa la configuración de FCM.'

/**
 * Signs in to Firebase Cloud Messaging with the service account in `FCM_CUENTA`, a JSON text; `FCM_URL` names another
 * service that speaks the same. Where there is no account, notices lie on the machine that serves the project.
 */
export async function llamarCartero(): Promise<Cartero> {
  const guardada = Deno.env.get('FCM_CUENTA')
  if (!guardada) return aBuzon()
  const cuenta = leerCuenta(guardada)
  const acceso = await pedirAcceso(cuenta)
  const url = new URL(
    `/v1/projects/${encodeURIComponent(cuenta.project_id)}/messages:send`,
    Deno.env.get('FCM_URL') ?? 'https://fcm.googleapis.com',
  )
  return async (token, { titulo, texto, ruta, clave, horas }) => {
    const vigencia = horas * HORA_S
    const respuesta = await pedirAServicio('The push service', url, {
      method: 'POST',
      headers: { authorization: `Bearer ${acceso}`, 'content-type': 'application/json' },
      body: JSON.stringify({
        message: {
          token,
          notification: { title: titulo, body: texto },
          data: { url: ruta },
          android: { ttl: `${vigencia}s`, collapse_key: clave, notification: { tag: clave } },
          apns: {
            headers: {
              'apns-collapse-id': clave,
              'apns-expiration': String(Math.floor(Date.now() / 1000) + vigencia),
            },
            payload: { aps: { sound: 'default' } },
          },
        },
      }),
    })
    const dicho = (await respuesta.json().catch(() => null)) as {
      readonly error?: { readonly details?: readonly { readonly errorCode?: string }[] }
    } | null
    if (respuesta.ok && dicho) return 'entregado'
    const codigo = dicho?.error?.details?.find(({ errorCode }) => errorCode)?.errorCode
    if (codigo === 'UNREGISTERED') return 'muerto'
    console.error(`The push service answered ${respuesta.status} ${codigo ?? ''}`)
    const esDeTodos = respuesta.ok || respuesta.status >= 500 || [401, 429].includes(respuesta.status)
    return esDeTodos ? 'sinServicio' : 'fallo'
  }
}

function aBuzon(): Cartero {
  const buzon = Deno.env.get('BUZON_PUSH')
  if (!buzon) throw new Rechazo(SIN_CONFIGURAR)
  return async (token, aviso) => {
    await dejarEnBuzon(
      buzon,
      `${aviso.clave}-${token}.json`,
      `${JSON.stringify({ token, ...aviso }, null, 2)}\n`,
    )
    return 'entregado'
  }
}

function leerCuenta(texto: string): CuentaDeServicio {
  try {
    return JSON.parse(texto)
  } catch {
    throw new Error('FCM_CUENTA holds no JSON')
  }
}

const HORA_S = 3600
const aBase64Url = (bytes: Uint8Array) =>
  btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '')

/** Trades a statement signed with the account's key for an access token. */
async function pedirAcceso({ client_email, private_key, token_uri }: CuentaDeServicio): Promise<string> {
  const ahora = Math.floor(Date.now() / 1000)
  const parte = (datos: object) => aBase64Url(new TextEncoder().encode(JSON.stringify(datos)))
  const dicho = [
    { alg: 'RS256', typ: 'JWT' },
    {
      iss: client_email,
      scope: 'https://www.googleapis.com/auth/firebase.messaging',
      aud: token_uri,
      iat: ahora,
      exp: ahora + HORA_S,
    },
  ]
    .map(parte)
    .join('.')
  const der = Uint8Array.from(atob(private_key.replace(/-----[^-]+-----|\s/g, '')), (letra) =>
    letra.charCodeAt(0),
  )
  const algoritmo = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' }
  const llave = await crypto.subtle.importKey('pkcs8', der, algoritmo, false, ['sign'])
  const firma = await crypto.subtle.sign(algoritmo, llave, new TextEncoder().encode(dicho))
  const respuesta = await pedirAServicio('The sign-in of the push service', token_uri, {
    method: 'POST',
    body: new URLSearchParams({
      grant_type: 'urn:ietf:params:oauth:grant-type:jwt-bearer',
      assertion: `${dicho}.${aBase64Url(new Uint8Array(firma))}`,
    }),
  })
  const { access_token } = Object(await respuesta.json().catch(() => null)) as {
    readonly access_token?: unknown
  }
  if (typeof access_token === 'string') return access_token
  console.error(`The sign-in of the push service answered ${respuesta.status}`)
  throw new Rechazo(SIN_CONFIGURAR)
}
