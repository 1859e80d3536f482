import type { IncomingMessage } from 'node:http'
import type { WebSocket } from 'ws'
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

/**
 * Change feeds: a client subscribes to the changes of tables and hears of each committed one that it may know.
 * Broadcast and presence are not offered.
 */
export async function crearRealtime({ base, verificador }: Plataforma): Promise<Realtime> {
  const sala: Sala = { base, verificador, oyentes: new Oyentes(), sesiones: new Sesiones(base) }
  const cola = new Cola(base, {
    leer: (cambios) => repartir(base, sala.oyentes, cambios),
    perder: (tablas) => sala.oyentes.reiniciar('Changes were missed', tablas),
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

  return {
    atender(socket, peticion) {
      pendientesDePulso.set(socket, false)
      socket.on('pong', () => pendientesDePulso.set(socket, false))
      socket.on('close', () => pendientesDePulso.delete(socket))
      // A close follows every error, and what is to be done then is done there.
      socket.on('error', () => {})
      new Conexion(sala, socket, peticion)
    },
    async cerrar() {
      clearInterval(pulso)
      sala.sesiones.cerrar()
      await cola.cerrar()
    },
  }
}
