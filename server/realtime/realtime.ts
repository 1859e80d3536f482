import type { IncomingMessage } from 'node:http'
import type { WebSocket } from 'ws'
import type { Plataforma } from '../plataforma.ts'

export interface Realtime {
  atender(socket: WebSocket, peticion: IncomingMessage): void
  cerrar(): Promise<void>
}

export async function crearRealtime(_plataforma: Plataforma): Promise<Realtime> {
  return { atender: (socket) => socket.close(), cerrar: async () => {} }
}
