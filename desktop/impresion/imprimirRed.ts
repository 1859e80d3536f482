import type { Socket } from 'node:net'
import type { Equipo } from '../sistema/Equipo.ts'
import { type DestinoRed, ipPrivada } from './DestinoRed.ts'

const TIEMPO_RED_MS = 7_000
/**
 * How long the connection stays open at the end: cheap printers lose what they have not yet taken in when it closes.
 */
const PAUSA_FINAL_MS = 150
/**
 * How long to try a busy printer: most talk to one computer at a time, and the other may be a till with the same round.
 */
const ESPERA_OCUPADA_MS = 2_000
const ENTRE_LLAMADAS_MS = 250

/**
 * Sends the bytes to the printer as they are. Whatever goes wrong is told in the same words, so that the page learns
 * nothing of what else answers in the network.
 */
export async function imprimirRed(destino: DestinoRed, datos: Uint8Array, equipo: Equipo): Promise<void> {
  const direccion = await resolverDestino(destino, equipo)
  const hasta = performance.now() + ESPERA_OCUPADA_MS
  try {
    while (!(await enviar(equipo.conectar(direccion, destino.port), datos, performance.now() < hasta))) {
      await new Promise((seguir) => setTimeout(seguir, ENTRE_LLAMADAS_MS))
    }
  } catch (causa) {
    throw new Error(`La comandera ${destino.host}:${destino.port} no contesta.`, { cause: causa })
  }
}

/** A name is looked up anew each time, and its address judged before anything is sent there. */
async function resolverDestino({ host, port }: DestinoRed, equipo: Equipo): Promise<string> {
  if (ipPrivada(host)) return host
  const direccion = await equipo.resolver(host).catch((causa: unknown) => {
    throw new Error(`La comandera ${host}:${port} no contesta (no se encontró ese nombre).`, { cause: causa })
  })
  if (!ipPrivada(direccion)) {
    throw new Error(`La comandera ${host} no está en tu red local (${direccion}).`)
  }
  return direccion
}

/** False when the printer refused the connection, and so has got nothing, and `insistir` says to try again. */
function enviar(conexion: Socket, datos: Uint8Array, insistir: boolean): Promise<boolean> {
  return new Promise<boolean>((listo, fallar) => {
    conexion.on('error', (causa: NodeJS.ErrnoException) => {
      const rechazada = causa.syscall === 'connect' && /ECONNREFUSED|ECONNRESET/.test(causa.code ?? '')
      if (insistir && rechazada) listo(false)
      else fallar(causa)
    })
    conexion.setTimeout(TIEMPO_RED_MS, () => fallar(new Error('Nothing moved for too long')))
    conexion.once('connect', () => conexion.end(datos))
    conexion.once('finish', () => setTimeout(() => listo(true), PAUSA_FINAL_MS))
  }).finally(() => conexion.destroy())
}
