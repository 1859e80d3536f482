import type { IncomingMessage } from 'node:http'
import type { WebSocket } from 'ws'
import type { Plataforma } from '../plataforma.ts'
import { Cola } from './cola.ts'
import { Conexion } from './conexion.ts'
import { Oyentes } from './oyentes.ts'
import { repartir } from './reparto.ts'

export interface Realtime {
  atender(socket: WebSocket, peticion: IncomingMessage): void
  cerrar(): Promise<void>
}

const entrePulsos = 30_000

/**
 * Change feeds: a client subscribes to the changes of tables and hears of each committed one that it may know.
 * Broadcast and presence are not offered.
 */
export async function crearRealtime(plataforma: Plataforma): Promise<Realtime> {
  const { base } = plataforma
  const oyentes = new Oyentes(base)
  const cola = new Cola(base, {
    leer: (cambios) => repartir(base, oyentes, cambios),
    perder: (tablas) => oyentes.reiniciar('Changes were missed', tablas),
  })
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
      new Conexion(plataforma, oyentes, socket, peticion)
    },
    async cerrar() {
      clearInterval(pulso)
      await cola.cerrar()
    },
  }
}
