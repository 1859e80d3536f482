import { randomUUID } from 'node:crypto'
import { comoServicio } from './backend.ts'
import { dejarEnBuzon } from './buzon.ts'
import { anotarRespuesta, type Integracion, leerIntegracion, rechazaLaLlave } from './integraciones.ts'
import { prefijoDePais } from './paises.ts'
import { pedirAServicio } from './pedirAServicio.ts'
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

/**
 * Sends a text message with the restaurant's account, at the service's address or the one in `SMS_URL`. Without an account
 * it lies in the outbox of the machine that serves the project.
 */
export async function enviarSms({ empresa, para, texto }: Sms): Promise<void> {
  const numero = await numeroCompleto(empresa, para)
  let rechazada = false
  for (const [nombre, preparar] of Object.entries(TRANSPORTISTAS)) {
    const cuenta = await leerIntegracion(empresa, nombre)
    const envio = cuenta?.encendida ? preparar(cuenta, numero, texto) : null
    if (!cuenta || !envio) continue
    const aceptada = await entregar(nombre, envio)
    await anotarRespuesta(empresa, nombre, cuenta, !aceptada)
    if (aceptada) return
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

/** False where the service does not take the restaurant's account. */
async function entregar(nombre: string, { url, autorizacion, cuerpo }: Envio): Promise<boolean> {
  const { pathname } = new URL(url)
  const respuesta = await pedirAServicio(nombre, new URL(pathname, Deno.env.get('SMS_URL') ?? url), {
    method: 'POST',
    headers: { authorization: autorizacion, 'content-type': 'application/json' },
    body: JSON.stringify(cuerpo),
  })
  // LabsMobile tells a refusal by a code other than 0, whatever the status.
  const { code = 0 } = Object(await respuesta.json().catch(() => null)) as { readonly code?: unknown }
  if (respuesta.ok && Number(code) === 0) return true
  console.error(`${nombre} refused a message: ${respuesta.status} ${Number(code)}`)
  if (rechazaLaLlave(respuesta.status) || rechazaLaLlave(Number(code))) return false
  throw noSePudo
}
