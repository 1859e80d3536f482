import type { Socket } from 'node:net'
import type { Equipo } from '../sistema/Equipo.ts'
import { type DestinoRed, ipPrivada } from './DestinoRed.ts'

const TIEMPO_RED_MS = 7_000
/** Cheap printers lose what they have not yet taken in when the connection is gone. */
const PAUSA_FINAL_MS = 150

/**
 * Sends the bytes to the printer as they are. Whatever goes wrong is told in the same words, so that the page learns
 * nothing of what else answers in the network.
 */
export async function imprimirRed(destino: DestinoRed, datos: Uint8Array, equipo: Equipo): Promise<void> {
  const direccion = await resolverDestino(destino, equipo)
  try {
    await enviar(equipo.conectar(direccion, destino.port), datos)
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

function enviar(conexion: Socket, datos: Uint8Array): Promise<void> {
  return new Promise<void>((listo, fallar) => {
    conexion.on('error', fallar)
    conexion.setTimeout(TIEMPO_RED_MS, () => fallar(new Error('Nothing moved for too long')))
    conexion.once('connect', () => conexion.end(datos))
    conexion.once('finish', () => setTimeout(listo, PAUSA_FINAL_MS))
  }).finally(() => conexion.destroy())
}
