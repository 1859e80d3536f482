import { randomUUID } from 'node:crypto'
import { comoServicio } from './backend.ts'
import { dejarEnBuzon } from './buzon.ts'
import { anotarRespuesta, type Integracion, leerIntegracion, rechazaLaLlave } from './integraciones.ts'
import { prefijoDePais } from './paises.ts'
import { pedirAServicio, SinRespuesta } from './pedirAServicio.ts'
import { Rechazo } from './servir.ts'

interface Sms {
  /** The restaurant that sends it, with its own account. */
  readonly empresa: string
  /** As the country writes it, or with another one's code. */
  readonly para: string
  readonly texto: string
}

interface Envio {
  readonly url: string
  readonly autorizacion: string
  readonly cuerpo: object
}

type Transportista = (cuenta: Integracion, numero: string, texto: string) => Envio | null

const texto = (valor: unknown): string => (typeof valor === 'string' ? valor : '')

/** How each service wants a message; null for an account that is not complete. */
const TRANSPORTISTAS: Readonly<Record<string, Transportista>> = {
  labsmobile: ({ config, llaves }, numero, message) => {
    const usuario = texto(config.username)
    if (!usuario || !llaves.token) return null
    const cuenta = new TextEncoder().encode(`${usuario}:${llaves.token}`)
    return {
      url: 'https://api.labsmobile.com/json/send',
      autorizacion: `Basic ${btoa(String.fromCharCode(...cuenta))}`,
      cuerpo: { message, tpoa: texto(config.sender) || 'Pedidos', recipient: [{ msisdn: numero }] },
    }
  },
  messagebird: ({ config, llaves }, numero, body) =>
    llaves.access_key
      ? {
          url: 'https://rest.messagebird.com/messages',
          autorizacion: `AccessKey ${llaves.access_key}`,
          cuerpo: { originator: texto(config.originator) || 'Pedidos', recipients: [numero], body },
        }
      : null,
}

/** With an accent or an emoji, as restaurants' names have them, it would be two messages to pay for. */
const enUnSms = (texto: string): string =>
  texto
    .normalize('NFD')
    .replace(/[^\n -~]/g, '')
    .replace(/ +(?=[ .])/g, '')

/**
 * Sends a text message with the restaurant's account, at the service's address or the one in `SMS_URL`. Without an account
 * it lies in the outbox of the machine that serves the project. Throws when it did not go out: of a service that does not
 * answer in time nobody knows, and whoever waits for the message looks at his phone.
 */
export async function enviarSms({ empresa, para, texto }: Sms): Promise<void> {
  const numero = await numeroCompleto(empresa, para)
  let rechazada = false
  for (const [nombre, preparar] of Object.entries(TRANSPORTISTAS)) {
    const cuenta = await leerIntegracion(empresa, nombre)
    const envio = cuenta?.encendida ? preparar(cuenta, numero, enUnSms(texto)) : null
    if (!cuenta || !envio) continue
    const entrega = await entregar(nombre, envio)
    if (entrega === 'sinRespuesta') return
    await anotarRespuesta(empresa, nombre, cuenta, entrega === 'rechazada')
    if (entrega === 'aceptada') return
    rechazada = true
  }
  if (rechazada) throw noSePudo
  const buzon = Deno.env.get('BUZON_SMS')
  if (!buzon) throw new Rechazo('El restaurante todavía no puede mandar SMS')
  const archivo = `${new Date().toISOString().replaceAll(':', '-')}-${randomUUID().slice(0, 8)}.txt`
  await dejarEnBuzon(buzon, archivo, `Para: ${para}\n\n${texto}\n`)
}

/** A number from the restaurant's book with its country's code; a foreign one has it already. */
export async function numeroCompleto(empresa: string, numero: string): Promise<string> {
  if (numero.startsWith('+')) return numero.slice(1)
  const { data, error } = await comoServicio().from('companies').select('country').eq('id', empresa).single()
  if (error) throw error
  return prefijoDePais(data.country) + numero
}

const noSePudo = new Rechazo('No pudimos mandar el SMS. Intenta más tarde.')

/** `rechazada`: the service does not take the restaurant's account. */
async function entregar(
  nombre: string,
  { url, autorizacion, cuerpo }: Envio,
): Promise<'aceptada' | 'rechazada' | 'sinRespuesta'> {
  const { pathname } = new URL(url)
  const respuesta = await pedirAServicio(nombre, new URL(pathname, Deno.env.get('SMS_URL') ?? url), {
    method: 'POST',
    headers: { authorization: autorizacion, 'content-type': 'application/json' },
    body: JSON.stringify(cuerpo),
  }).catch((causa) => {
    if (!(causa instanceof SinRespuesta)) throw causa
    console.error(causa)
    return null
  })
  if (!respuesta) return 'sinRespuesta'
  // LabsMobile tells a refusal by a code other than 0, whatever the status. A page that says "back soon" has none.
  const dicho = (await respuesta.json().catch(() => null)) as { readonly code?: unknown } | null
  const code = Number(dicho?.code ?? 0)
  if (respuesta.ok && dicho && code === 0) return 'aceptada'
  console.error(`${nombre} refused a message: ${respuesta.status} ${dicho ? code : 'without a word'}`)
  if (rechazaLaLlave(respuesta.status) || rechazaLaLlave(code)) return 'rechazada'
  throw noSePudo
}
