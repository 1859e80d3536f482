import { dejarEnBuzon } from './buzon.ts'
import { type Integracion, LlaveRechazada, rechazaLaLlave } from './integraciones.ts'
import { pedirAServicio } from './pedirAServicio.ts'
import { Rechazo } from './servir.ts'

export interface Carta {
  readonly para: string
  readonly asunto: string
  readonly html: string
  readonly texto: string
  /** Where the mail program's own button to leave the list leads. */
  readonly baja: string
  /** Sent again under the same key within a day, the letter still arrives once. */
  readonly clave: string
}

interface Cuenta {
  readonly llave: string
  readonly remitente: string
  readonly responderA?: string | undefined
}

interface CuentaPropia extends Integracion {
  readonly llaves: { readonly api_key: string }
  readonly config: { readonly email_from: string }
}

/** By this code a mass mail stops: nobody on its list would get it. */
const PARA_NADIE = { codigo: 'sin_correo' }

const INTENTOS = 4
const PAUSA_MS = 1_000

/**
 * Sends a letter with the restaurant's own account at Resend, or else with the platform's. `CORREO_URL` names another
 * service that speaks the same. Where there is no account, letters lie on the machine that serves the project.
 */
export async function enviarCorreo(
  carta: Carta,
  restaurante: string,
  propia: Integracion | null,
): Promise<void> {
  const cuenta = cuentaDe(restaurante, propia)
  if (!cuenta) return dejar(carta, restaurante)
  for (let intento = 1; ; intento++) {
    const respuesta = await pedirAServicio('The mail service', urlDelServicio(), {
      method: 'POST',
      headers: {
        authorization: `Bearer ${cuenta.llave}`,
        'content-type': 'application/json',
        'idempotency-key': carta.clave,
      },
      body: JSON.stringify({
        from: cuenta.remitente,
        to: [carta.para],
        subject: carta.asunto,
        html: carta.html,
        text: carta.texto,
        ...(cuenta.responderA && { reply_to: cuenta.responderA }),
        headers: { 'List-Unsubscribe': `<${carta.baja}>` },
      }),
    })
    const { id, name } = Object(await respuesta.json().catch(() => null)) as Record<'id' | 'name', unknown>
    if (respuesta.ok && id) return
    // The letter went out before, and only looks different since: the restaurant has a new logo.
    if (name === 'invalid_idempotent_request') return
    // It takes a few letters a second, which a list that is written to one after another may exceed.
    const deEspera =
      respuesta.status === 429 && name !== 'daily_quota_exceeded' && name !== 'monthly_quota_exceeded'
    if (tieneCuentaPropia(propia) && rechazaLaLlave(respuesta.status)) {
      throw new LlaveRechazada('Resend no aceptó la cuenta guardada. Revísala en Integraciones.', PARA_NADIE)
    }
    if (!deEspera || intento === INTENTOS) {
      const motivo = `The mail service answered ${respuesta.status}${respuesta.ok ? ' without a word' : ''}`
      if (!rechazaLaLlave(respuesta.status)) throw new Error(motivo)
      console.error(motivo)
      throw new Rechazo(
        'El correo de la plataforma no funciona por ahora. Avísale a soporte, o conecta tu propia cuenta en Integraciones.',
        PARA_NADIE,
      )
    }
    await new Promise((seguir) => setTimeout(seguir, PAUSA_MS))
  }
}

const urlDelServicio = () => new URL('/emails', Deno.env.get('CORREO_URL') ?? 'https://api.resend.com')

/** Whether letters go out by the restaurant's own account, and not by the platform's. */
export const tieneCuentaPropia = (propia: Integracion | null): propia is CuentaPropia =>
  propia?.encendida === true &&
  Boolean(propia.llaves.api_key && propia.config.email_from) &&
  typeof propia.config.email_from === 'string'

function cuentaDe(restaurante: string, propia: Integracion | null): Cuenta | null {
  const { from_name, reply_to } = propia?.config ?? {}
  const responderA = typeof reply_to === 'string' && reply_to ? reply_to : undefined
  if (tieneCuentaPropia(propia)) {
    const nombre = typeof from_name === 'string' && from_name ? from_name : restaurante
    return {
      llave: propia.llaves.api_key,
      remitente: conNombre(nombre, propia.config.email_from),
      responderA,
    }
  }
  const [llave, direccion] = [Deno.env.get('CORREO_LLAVE'), Deno.env.get('CORREO_REMITENTE')]
  return llave && direccion ? { llave, remitente: conNombre(restaurante, direccion), responderA } : null
}

/** The restaurant's name before an address, which may bring a name of its own. */
function conNombre(nombre: string, direccion: string): string {
  const sola = /<([^<>]+)>/.exec(direccion)?.[1] ?? direccion
  return `"${nombre.replace(/["\\\r\n]/g, ' ').trim()}" <${sola.trim()}>`
}

async function dejar({ para, asunto, texto, html, clave }: Carta, restaurante: string): Promise<void> {
  const buzon = Deno.env.get('BUZON_CORREO')
  if (!buzon) {
    throw new Rechazo(
      'El restaurante todavía no puede mandar correos: conecta una cuenta en Integraciones.',
      PARA_NADIE,
    )
  }
  await dejarEnBuzon(
    buzon,
    `${para}-${clave}.html`,
    `<!--\nDe: ${sinCierre(restaurante)}\nPara: ${sinCierre(para)}\nAsunto: ${sinCierre(asunto)}\n\n${sinCierre(texto)}\n-->\n${html}\n`,
  )
}

const sinCierre = (texto: string) => texto.replaceAll('--', '- -')
