import { useSyncExternalStore } from 'react'
import { invocarFuncion, SIN_RESPUESTA } from '@/core/backend/invocarFuncion.ts'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { Destinatario } from '@/ordering/correo/destinatariosCorreo.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Oyentes } from '@/ui/Oyentes.ts'

interface CorreoMasivo {
  readonly asunto: string
  readonly mensaje: string
}

export interface Progreso {
  readonly sent: number
  readonly failed: number
  readonly total: number
}

/** What became of a mail, with what it takes to send it to the rest. */
export interface Resultado extends Progreso, CorreoMasivo {
  readonly envio: string
  readonly llegaron: ReadonlySet<string>
}

interface EnvioEnCurso extends CorreoMasivo {
  readonly progreso: Progreso
}

/** A mail that did not reach the end of its list. `envio` is the key by which the backend knows who has it. */
interface EnvioTrunco extends CorreoMasivo {
  readonly envio: string
  readonly desde: number
  /** When the page that sends it was last heard of, and how many it had left then. */
  readonly visto: number
  readonly faltan: number
  /** Somebody has stopped it: nobody is asked to go on, but the same mail is still for those alone who have not got it. */
  readonly detenido: boolean
}

/** As long as the backend remembers whom it has reached, less what a long list takes. */
const VIGENCIA_MS = 2 * 86_400_000

/** Codes of what holds for the whole list: the day's mails are used up, or no service takes any from the restaurant. */
const PARA_NADIE: readonly (string | null | undefined)[] = ['sin_cupo', 'sin_correo']

const clave = () => `correo-masivo-${idEmpresaActual()}`
/** Apart from the mail: a long list may find no room, and the mail is still known then. */
const claveDeLista = () => `${clave()}-lista`
/** Longer than any letter takes. */
const SILENCIO_MS = 90_000

/** The mail that this device left halfway: its page was closed, the line broke, or somebody has stopped it. */
export function envioTrunco(): EnvioTrunco | null {
  const guardado = Object(recordadoJson(clave())) as Partial<EnvioTrunco>
  const { envio, asunto, mensaje, desde, visto = 0, faltan = 0, detenido = false } = guardado
  if (!envio || !asunto || !mensaje || !desde || Date.now() - desde > VIGENCIA_MS) return null
  return { envio, asunto, mensaje, desde, visto, faltan, detenido }
}

/** Tells of such a mail, unless another tab is still at it, and offers to send it to the rest of the same customers. */
export function avisarDeTrunco(): void {
  if (enCurso) return
  const trunco = envioTrunco()
  // Too old to go on. The addresses of thousands of customers would stay on the device.
  if (!trunco) return void olvidarTrunco()
  if (trunco.detenido) return
  const falta = trunco.visto + SILENCIO_MS - Date.now()
  if (falta > 0) return void setTimeout(avisarDeTrunco, falta)
  const lista = recordadoJson(claveDeLista()) as readonly Destinatario[] | null
  const faltan = trunco.faltan === 1 ? 'Falta 1 cliente' : `Faltan ${trunco.faltan} clientes`
  avisar.alerta(`El correo “${trunco.asunto}” se quedó a medias`, {
    descripcion: `${faltan}. ${lista ? 'A quien ya le llegó no le llegará de nuevo.' : 'Síguelo en Clientes, con “Email masivo”.'}`,
    duracionMs: Number.POSITIVE_INFINITY,
    ...(lista && { accion: { texto: 'Seguir', alPulsar: () => void enviarCorreoMasivo(trunco, lista) } }),
  })
}

/** Whoever sees that a mail was left halfway, and closes it, does not want it any more. */
export function olvidarTrunco(): void {
  recordar(clave(), null)
  recordar(claveDeLista(), null)
}

// It outlives the dialog, and the screen too: a long list takes an hour, and the till has other work meanwhile.
let enCurso: EnvioEnCurso | null = null
const oyentes = new Oyentes()

function cambiar(siguiente: EnvioEnCurso | null): void {
  enCurso = siguiente
  oyentes.avisar()
}

/** The mail that is being sent from this page. */
export function useEnvioEnCurso(): EnvioEnCurso | null {
  return useSyncExternalStore(oyentes.suscribir, () => enCurso)
}

let detenido = false

/** Whoever sees a wrong price in a letter that goes to thousands keeps it from the rest. */
export function detenerCorreoMasivo(): void {
  detenido = true
}

const preguntarAlCerrar = (evento: BeforeUnloadEvent) => evento.preventDefault()

/**
 * Writes to one after the other, and tells who was reached; null where another mail is still on its way. A mail that was cut
 * short goes on under its key, so that nobody gets it twice, and so does `anterior`. Any other one is a new mail.
 */
export async function enviarCorreoMasivo(
  { asunto, mensaje }: CorreoMasivo,
  destinatarios: readonly Destinatario[],
  anterior: Resultado | null = null,
): Promise<Resultado | null> {
  if (enCurso) return null
  const memoria = clave()
  const trunco = envioTrunco()
  const mismo = trunco?.asunto === asunto && trunco.mensaje === mensaje
  const envio = mismo ? trunco.envio : (anterior?.envio ?? nuevoUuid())
  const desde = mismo ? trunco.desde : Date.now()
  const total = destinatarios.length
  const anotar = (faltan: number, alDetener = false) =>
    recordar(
      memoria,
      JSON.stringify({ envio, asunto, mensaje, desde, visto: Date.now(), faltan, detenido: alDetener }),
    )
  anotar(total)
  recordar(claveDeLista(), JSON.stringify(destinatarios))

  const quien = leerSesionGuardada()?.user.id
  const sigueAqui = () => leerSesionGuardada()?.user.id === quien
  const esEste = () => Object(recordadoJson(memoria)).envio === envio
  let [sent, failed, sinRespuesta] = [0, 0, 0]
  let paraNadie: string | null = null
  const llegaron = new Set(anterior?.llegaron)
  cambiar({ asunto, mensaje, progreso: { sent, failed, total } })
  window.addEventListener('beforeunload', preguntarAlCerrar)
  let seFue = false
  detenido = false
  for (const { id, correo } of destinatarios) {
    seFue = !sigueAqui()
    if (seFue || detenido) break
    const { fallo } = await invocarFuncion('send-email', {
      to: correo,
      subject: asunto,
      heading: asunto,
      message: mensaje,
      bajaCustomerId: id,
      envio,
    })
    // Refused because of that: he is among those who still get it.
    seFue = fallo !== null && !sigueAqui()
    if (seFue) break
    // The rest waits, as after a closed page.
    if (PARA_NADIE.includes(fallo?.codigo)) {
      paraNadie = fallo?.mensaje ?? null
      break
    }
    if (fallo) failed++
    else {
      sent++
      llegaron.add(id)
    }
    if (fallo?.codigo === SIN_RESPUESTA) sinRespuesta++
    // Another tab may have begun another mail meanwhile.
    if (esEste()) anotar(total - sent - failed + sinRespuesta)
    cambiar({ asunto, mensaje, progreso: { sent, failed, total } })
  }
  window.removeEventListener('beforeunload', preguntarAlCerrar)
  const sobran = detenido && !seFue && sent + failed < total
  if (esEste()) {
    if (sobran) {
      anotar(total - sent - failed + sinRespuesta, true)
      recordar(claveDeLista(), null)
    } else if (sinRespuesta === 0 && !paraNadie && !seFue) olvidarTrunco()
  }
  cambiar(null)
  // Whoever was sending it has signed out. It waits for somebody who may go on with it, and nobody else is told.
  if (seFue) return null
  const resultado = { sent, failed, total, asunto, mensaje, envio, llegaron }
  if (paraNadie || sobran) {
    avisar.alerta(`El correo llegó a ${sent} de ${total} clientes`, {
      descripcion: paraNadie ?? 'Lo detuviste: a los demás no les llega.',
    })
    return resultado
  }
  avisar[failed === 0 ? 'exito' : 'alerta']('Envío masivo completado', {
    descripcion: `${cuantos(sent, 'enviado')}, ${cuantos(failed, 'fallido')} de ${cuantos(total, 'cliente')}`,
    duracionMs: 8_000,
  })
  return resultado
}
