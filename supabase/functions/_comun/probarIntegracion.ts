import { anotarProblema, type Integracion, leerIntegracion } from './integraciones.ts'
import { cuentaDeCobros } from './mercadoPago.ts'
import { pedirAServicio } from './pedirAServicio.ts'
import type { IdProveedor } from './proveedores.ts'
import { cuentaDeIntegracion } from './tarjetas.ts'

export interface ResultadoDePrueba {
  readonly ok: boolean
  readonly detail?: string
}

interface Pregunta {
  readonly url: string
  readonly cabeceras: Readonly<Record<string, string>>
  /** What the answer tells against the stored data, although the service took them. */
  readonly revisar?: (cuerpo: Readonly<Record<string, unknown>>) => string | null
}

/** Where the service is asked otherwise too: a setting may lead elsewhere. */
const servicio = (ajuste: string, porOmision: string): string => Deno.env.get(ajuste) ?? porOmision

const portador = (llave: string) => ({ authorization: `Bearer ${llave}` })

/**
 * For each service a question that only the right account gets answered, and that neither costs nor changes anything.
 * `de` gives what is stored under a name, and refuses when it is missing: whatever the service is not used without is
 * asked for here.
 */
const PREGUNTAS: Readonly<
  Partial<
    Record<
      IdProveedor,
      (de: (nombre: string) => string, guardada: Integracion | null, empresa: string) => Pregunta
    >
  >
> = {
  stripe: (_, guardada) => {
    const cuenta = guardada && cuentaDeIntegracion(guardada)
    if (!cuenta) throw new Faltante()
    const { url, llave, ligada } = cuenta
    return {
      url: `${url}/v1/balance`,
      cabeceras: { ...portador(llave), ...(ligada && { 'stripe-account': ligada }) },
    }
  },
  mercadopago: (_, guardada, empresa) => {
    const cuenta = guardada && cuentaDeCobros(empresa, guardada)
    if (!cuenta) throw new Faltante()
    return { url: `${cuenta.url}/users/me`, cabeceras: portador(cuenta.llave) }
  },
  resend: (de) => {
    const dominio = de('email_from').replace(/^.*@|>\s*$/g, '')
    return {
      url: `${servicio('CORREO_URL', 'https://api.resend.com')}/domains`,
      cabeceras: portador(de('api_key')),
      revisar: ({ data, has_more }) =>
        !Array.isArray(data) ||
        has_more === true ||
        data.some(({ name, status }) => name === dominio.toLowerCase() && status === 'verified')
          ? null
          : 'El dominio del remitente no está verificado en Resend.',
    }
  },
  labsmobile: (de) => {
    const cuenta = new TextEncoder().encode(`${de('username')}:${de('token')}`)
    return {
      url: `${servicio('SMS_URL', 'https://api.labsmobile.com')}/json/balance`,
      cabeceras: { authorization: `Basic ${btoa(String.fromCharCode(...cuenta))}` },
    }
  },
  messagebird: (de) => ({
    url: `${servicio('SMS_URL', 'https://rest.messagebird.com')}/balance`,
    cabeceras: { authorization: `AccessKey ${de('access_key')}` },
  }),
  meta_capi: (de) => ({
    url: `${servicio('META_URL', 'https://graph.facebook.com')}/v23.0/${encodeURIComponent(de('pixel_id'))}?fields=id`,
    cabeceras: portador(de('access_token')),
  }),
  google_places: (de) => ({
    url: `${servicio('RESENAS_URL', 'https://places.googleapis.com')}/v1/places/${encodeURIComponent(de('place_id'))}?fields=id`,
    cabeceras: { 'x-goog-api-key': Deno.env.get('RESENAS_LLAVE') ?? '' },
  }),
}

class Faltante extends Error {}

const RECHAZADA: ResultadoDePrueba = {
  ok: false,
  detail: 'El servicio no aceptó los datos guardados. Revísalos.',
}

const OTRA_VEZ_MS = 60 * 60_000

/** Asks a service once more that has refused the restaurant's account an hour ago: perhaps it was only its bad hour. */
export async function reprobarIntegracion(empresa: string, id: IdProveedor): Promise<void> {
  const guardada = await leerIntegracion(empresa, id)
  const desde = Date.parse(guardada?.problema_at ?? '')
  if (guardada?.problema !== 'llave_rechazada' || Date.now() - desde < OTRA_VEZ_MS) return
  // Noted anew first: of many visitors one asks.
  await anotarProblema(empresa, id, 'llave_rechazada')
  await probarIntegracion(empresa, id)
}

/** Tries what is stored for a service, also while the restaurant has it switched off, and notes what comes of it. */
export async function probarIntegracion(empresa: string, id: IdProveedor): Promise<ResultadoDePrueba> {
  const resultado = await probar(empresa, id)
  if (resultado === RECHAZADA) await anotarProblema(empresa, id, 'llave_rechazada')
  if (!resultado.ok) return resultado
  const guardada = await leerIntegracion(empresa, id)
  const dePrueba = id === 'stripe' && guardada !== null && cuentaDeIntegracion(guardada)?.dePrueba === true
  if (guardada?.problema !== (dePrueba ? 'de_prueba' : null)) {
    await anotarProblema(empresa, id, dePrueba ? 'de_prueba' : null)
  }
  return dePrueba
    ? { ok: true, detail: 'Es una llave de prueba: tus clientes no pueden pagar con tarjeta.' }
    : resultado
}

async function probar(empresa: string, id: IdProveedor): Promise<ResultadoDePrueba> {
  const preguntar = PREGUNTAS[id]
  if (!preguntar) return { ok: false, detail: 'Esta integración no se puede probar.' }
  if (id === 'google_places' && !Deno.env.get('RESENAS_LLAVE')) {
    return { ok: false, detail: 'Tavrix todavía no tiene acceso a las reseñas de Google.' }
  }
  const guardada = await leerIntegracion(empresa, id)
  try {
    const { url, cabeceras, revisar } = preguntar((nombre) => valorDe(guardada, nombre), guardada, empresa)
    // A key that was copied in its masked form ("sk_live_…1234") cannot even be sent.
    if (!Object.values(cabeceras).every((valor) => /^[ -~]*$/.test(valor))) return RECHAZADA
    return await leerRespuesta(await pedirAServicio(id, url, { headers: cabeceras }), revisar)
  } catch (causa) {
    if (causa instanceof Faltante) return { ok: false, detail: 'Faltan datos: complétalos y guarda.' }
    console.error(causa)
    return { ok: false, detail: 'El servicio no contestó. Intenta de nuevo.' }
  }
}

function valorDe(guardada: Integracion | null, nombre: string): string {
  const valor = guardada?.llaves[nombre] ?? guardada?.config[nombre]
  if (typeof valor !== 'string' || valor === '') throw new Faltante()
  return valor
}

/** Never in the service's own words: some repeat the key that they refuse. */
async function leerRespuesta(
  respuesta: Response,
  revisar: Pregunta['revisar'] = () => null,
): Promise<ResultadoDePrueba> {
  const dicho: unknown = await respuesta.json().catch(() => null)
  const cuerpo = Object(dicho) as Readonly<Record<string, unknown>>
  // A key of Resend that may only send letters is all that a restaurant needs.
  if (respuesta.status === 401 && cuerpo.name === 'restricted_api_key') return { ok: true }
  // LabsMobile tells a refusal by a code other than 0, whatever the status.
  if (respuesta.ok && dicho && Number(cuerpo.code ?? 0) === 0) {
    const detail = revisar(cuerpo)
    return detail ? { ok: false, detail } : { ok: true }
  }
  return respuesta.status >= 500 || respuesta.status === 429 || (respuesta.ok && !dicho)
    ? { ok: false, detail: 'El servicio no puede contestar ahora. Intenta más tarde.' }
    : RECHAZADA
}
