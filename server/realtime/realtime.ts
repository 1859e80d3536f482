import type { IncomingMessage } from 'node:http'
import type { WebSocket } from 'ws'
import { AbiertasPorDireccion } from '../auth/abiertasPorDireccion.ts'
import { direccionTras, lineaDe } from '../auth/peticion.ts'
import type { Plataforma } from '../plataforma.ts'
import { Cola } from './cola.ts'
import { Conexion, type Sala } from './conexion.ts'
import { Oyentes } from './oyentes.ts'
import { repartir } from './reparto.ts'
import { Sesiones } from './sesiones.ts'
import { hacerAudibles, tablasPublicadas } from './tabla.ts'

export interface Realtime {
  atender(socket: WebSocket, peticion: IncomingMessage): void
  cerrar(): Promise<void>
}

const entrePulsos = 30_000

/** The most feeds for one address: every open screen of a house has one. */
const conexionesPorDireccion = 500

/**
 * Change feeds: a client subscribes to the changes of tables and hears of each committed one that it may know.
 * Broadcast and presence are not offered.
 */
export async function crearRealtime({ base, verificador, sinLeer }: Plataforma): Promise<Realtime> {
  const sala: Sala = { base, verificador, sinLeer, oyentes: new Oyentes(), sesiones: new Sesiones(base) }
  const cola = new Cola(base, {
    leer: (cambios) => repartir(base, sala.oyentes, cambios),
    perder: (tablas, equipo) => sala.oyentes.reiniciar('Changes were missed', tablas, equipo),
  })
  await hacerAudibles(base, await tablasPublicadas(base))
  await sala.sesiones.abrir()
  await cola.abrir()

  // A client that vanished without a word would otherwise be written to for hours.
  const pendientesDePulso = new Map<WebSocket, boolean>()
  const pulso = setInterval(() => {
    for (const [socket, pendiente] of pendientesDePulso) {
      if (pendiente) socket.terminate()
      else {
        pendientesDePulso.set(socket, true)
        socket.ping()
      }
    }
  }, entrePulsos)

  const abiertas = new AbiertasPorDireccion(conexionesPorDireccion)

  return {
    atender(socket, peticion) {
      // A close follows every error, and what is to be done then is done there.
      socket.on('error', () => {})
      const direccion = direccionTras(peticion.socket, peticion.headers['x-forwarded-for']?.toString())
      if (direccion) {
        const alCerrar = abiertas.abrir(direccion)
        if (!alCerrar) return socket.close(1013, 'too many connections')
        socket.on('close', alCerrar)
      }
      pendientesDePulso.set(socket, false)
      socket.on('pong', () => pendientesDePulso.set(socket, false))
      socket.on('close', () => pendientesDePulso.delete(socket))
      new Conexion(sala, socket, peticion, direccion ? lineaDe(direccion) : '')
    },
    async cerrar() {
      clearInterval(pulso)
      sala.sesiones.cerrar()
      await cola.cerrar()
    },
  }
}
