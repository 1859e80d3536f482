import { type Integracion, leerIntegracion } from './integraciones.ts'
import { pedirAServicio } from './pedirAServicio.ts'
import type { IdProveedor } from './proveedores.ts'

export interface ResultadoDePrueba {
  readonly ok: boolean
  readonly detail?: string
}

interface Pregunta {
  readonly url: string
  readonly cabeceras: Readonly<Record<string, string>>
}

const portador = (llave: string) => ({ authorization: `Bearer ${llave}` })

/**
 * For each service a question that only the right account gets answered, and that neither costs nor changes anything.
 * `de` gives what is stored under a name.
 */
const PREGUNTAS: Readonly<Partial<Record<IdProveedor, (de: (nombre: string) => string) => Pregunta>>> = {
  stripe: (de) => ({ url: 'https://api.stripe.com/v1/balance', cabeceras: portador(de('secret_key')) }),
  mercadopago: (de) => ({
    url: 'https://api.mercadopago.com/users/me',
    cabeceras: portador(de('access_token')),
  }),
  resend: (de) => ({ url: 'https://api.resend.com/domains', cabeceras: portador(de('api_key')) }),
  labsmobile: (de) => {
    const cuenta = new TextEncoder().encode(`${de('username')}:${de('token')}`)
    return {
      url: 'https://api.labsmobile.com/json/balance',
      cabeceras: { authorization: `Basic ${btoa(String.fromCharCode(...cuenta))}` },
    }
  },
  messagebird: (de) => ({
    url: 'https://rest.messagebird.com/balance',
    cabeceras: { authorization: `AccessKey ${de('access_key')}` },
  }),
  meta_capi: (de) => ({
    url: `https://graph.facebook.com/v23.0/${encodeURIComponent(de('pixel_id'))}?fields=id`,
    cabeceras: portador(de('access_token')),
  }),
  google_places: (de) => ({
    url: `https://places.googleapis.com/v1/places/${encodeURIComponent(de('place_id'))}?fields=id`,
    cabeceras: { 'x-goog-api-key': Deno.env.get('RESENAS_LLAVE') ?? '' },
  }),
}

class Faltante extends Error {}

const RECHAZADA = { ok: false, detail: 'El servicio no aceptó los datos guardados. Revísalos.' }

/** Tries what is stored for a service, also while the restaurant has it switched off. */
export async function probarIntegracion(empresa: string, id: IdProveedor): Promise<ResultadoDePrueba> {
  const preguntar = PREGUNTAS[id]
  if (!preguntar) return { ok: false, detail: 'Esta integración no se puede probar.' }
  if (id === 'google_places' && !Deno.env.get('RESENAS_LLAVE')) {
    return { ok: false, detail: 'Tavrix todavía no tiene acceso a las reseñas de Google.' }
  }
  const guardada = await leerIntegracion(empresa, id)
  try {
    const { url, cabeceras } = preguntar((nombre) => valorDe(guardada, nombre))
    // A key that was copied in its masked form ("sk_live_…1234") cannot even be sent.
    if (!Object.values(cabeceras).every((valor) => /^[ -~]*$/.test(valor))) return RECHAZADA
    return await leerRespuesta(await pedirAServicio(id, url, { headers: cabeceras }))
  } catch (causa) {
    if (causa instanceof Faltante) return { ok: false, detail: 'Faltan datos: complétalos y guarda.' }
    console.error(causa)
    return { ok: false, detail: 'El servicio no contestó. Intenta de nuevo.' }
  }
}

function valorDe(guardada: Integracion | null, nombre: string): string {
  const valor = guardada?.llaves[nombre] ?? guardada?.config[nombre]
  if (typeof valor !== 'string' || valor === '') throw new Faltante(nombre)
  return valor
}

/** Never in the service's own words: some repeat the key that they refuse. */
async function leerRespuesta(respuesta: Response): Promise<ResultadoDePrueba> {
  const cuerpo = Object(await respuesta.json().catch(() => null)) as {
    readonly name?: unknown
    readonly code?: unknown
  }
  // A key of Resend that may only send letters is all that a restaurant needs.
  if (respuesta.status === 401 && cuerpo.name === 'restricted_api_key') return { ok: true }
  // LabsMobile tells a refusal by a code other than 0, whatever the status.
  if (respuesta.ok && Number(cuerpo.code ?? 0) === 0) return { ok: true }
  return respuesta.status >= 500 || respuesta.status === 429
    ? { ok: false, detail: 'El servicio no puede contestar ahora. Intenta más tarde.' }
    : RECHAZADA
}
