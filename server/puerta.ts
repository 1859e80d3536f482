import type { IncomingMessage, Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { createAdaptorServer, type HttpBindings } from '@hono/node-server'
import { WebSocketServer } from 'ws'
import type { Ajustes } from './ajustes.ts'
import { AbiertasPorDireccion } from './auth/abiertasPorDireccion.ts'
import { direccionTras, lineaDe } from './auth/peticion.ts'
import { BaseAusente } from './database/errores.ts'
import type { Realtime } from './realtime/realtime.ts'
import type { SinLeer } from './sinLeer.ts'

/** Without a database code, so that clients take it for passing trouble and come back. */
export const sinBase = (): Response => Response.json({ message: new BaseAusente().message }, { status: 503 })

type Responder = (peticion: Request, entorno: HttpBindings) => Response | Promise<Response>

interface Puerta {
  readonly puerto: number
  /** From now on requests reach the rooms, until the function that it gives is called: then `espera` answers again. */
  abrir(responder: Responder, realtime: Realtime): () => void
  cerrar(): Promise<void>
}

/**
 * Connections that may wait to be accepted: a thousand tills that come back at once open six each. The system may allow
 * fewer, and breaks off those beyond.
 */
const conexionesPorAceptar = 8_192

/** A video of 95 MB takes this long on a line that sends one megabit a second. */
const LIMITE_DE_SUBIDA_MS = 15 * 60_000

/** Whoever takes nothing of his answer for so long, or sends nothing of what is missing of his request, has gone. */
const LIMITE_SIN_LEER_MS = 60_000

/**
 * Connections that one address can have open: each takes one of the files that the system lets this process open. A full
 * restaurant has some hundred, and half a town may share the address of its mobile network.
 */
const conexionesPorDireccion = 1_000

/** Takes the port. Until the rooms are open, `espera` answers. */
export async function abrirPuerta(ajustes: Ajustes, sinLeer: SinLeer, espera: Responder): Promise<Puerta> {
  let responder = espera
  let realtime: Realtime | null = null
  const abiertas = new AbiertasPorDireccion(conexionesPorDireccion)
  const http = await new Promise<Server>((listo, fallo) => {
    const { puerto: port, anfitrion: host } = ajustes
    const servidor = createAdaptorServer({
      hostname: host,
      fetch(peticion, entorno) {
        const { incoming, outgoing } = entorno as HttpBindings
        const red = direccionTras(incoming.socket, incoming.headers['x-forwarded-for']?.toString())
        // All connections of a proxy come from this machine: there the requests count.
        if (red && !direccionTras(incoming.socket)) {
          const alCerrar = abiertas.abrir(red)
          if (!alCerrar) return new Response(null, { status: 503, headers: { connection: 'close' } })
          outgoing.once('close', alCerrar)
        }
        outgoing.once('finish', () => soltarResto(incoming))
        // What the system has not taken of a whole answer waits in the memory, unless its room has counted it already.
        outgoing.once('prefinish', () => {
          const largo = incoming.socket.writableLength
          if (largo === 0 || sinLeer.conoce(outgoing)) return
          sinLeer.anotar(outgoing, red ? lineaDe(red) : '', largo)
        })
        // An answer that is still being made has limits of its own.
        outgoing.on('timeout', () => {
          const faltaElResto = !incoming.complete && incoming.readableLength === 0
          if (faltaElResto || incoming.socket.writableLength > 0) outgoing.destroy()
        })
        return responder(peticion, entorno as HttpBindings)
      },
    }) as Server
    servidor.requestTimeout = LIMITE_DE_SUBIDA_MS
    servidor.timeout = LIMITE_SIN_LEER_MS
    servidor.once('error', fallo)
    servidor.listen({ port, host, backlog: conexionesPorAceptar }, () => listo(servidor))
  })

  http.on('connection', (conexion) => {
    const direccion = direccionTras(conexion)
    if (!direccion) return
    const alCerrar = abiertas.abrir(direccion)
    if (alCerrar) conexion.once('close', alCerrar)
    else conexion.destroy()
  })

  // Clients only send what they want to hear. A message takes twenty times its size once it is read, and hundreds of
  // connections may send one at the same moment.
  const zocalos = new WebSocketServer({ noServer: true, maxPayload: 50_000 })
  http.on('upgrade', (peticion, conexion, cabeza) => {
    conexion.on('error', () => conexion.destroy())
    const oyente = peticion.url?.startsWith('/realtime/v1/websocket') ? realtime : null
    if (!oyente) return conexion.destroy()
    zocalos.handleUpgrade(peticion, conexion, cabeza, (socket) => oyente.atender(socket, peticion))
  })

  return {
    puerto: (http.address() as AddressInfo).port,
    abrir(nuevoResponder, nuevoRealtime) {
      responder = nuevoResponder
      realtime = nuevoRealtime
      return () => {
        responder = espera
        realtime = null
      }
    },
    async cerrar() {
      for (const socket of zocalos.clients) socket.terminate()
      http.closeAllConnections()
      await new Promise((listo) => http.close(listo))
    },
  }
}

/**
 * Drops what is still to come of a request that was answered already, such as a picture that was refused for its first
 * lines. The next request on the connection would wait behind it, and be cut off with it.
 */
function soltarResto(peticion: IncomingMessage): void {
  if (!peticion.readableEnded) peticion.removeAllListeners('data').resume()
}
