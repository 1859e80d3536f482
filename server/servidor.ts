import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { serve } from '@hono/node-server'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { WebSocketServer } from 'ws'
import type { Ajustes } from './ajustes.ts'
import { crearAuth } from './auth/auth.ts'
import { type Claves, leerOCrearClaves } from './claves.ts'
import { BaseDatos } from './database/base.ts'
import { migrar } from './database/migraciones.ts'
import { crearFunciones } from './functions/functions.ts'
import { Verificador } from './identidad.ts'
import type { Plataforma } from './plataforma.ts'
import { crearRealtime } from './realtime/realtime.ts'
import { crearRest } from './rest/rest.ts'
import { crearStorage } from './storage/storage.ts'

export interface Servidor {
  readonly puerto: number
  readonly claves: Claves
  readonly base: BaseDatos
  cerrar(): Promise<void>
}

/** Opens the database, brings it up to date and serves everything on one port. */
export async function abrirServidor(ajustes: Ajustes): Promise<Servidor> {
  const claves = await leerOCrearClaves(ajustes.carpetaDatos, ajustes.claveDemo)
  const base = await BaseDatos.abrir(`${ajustes.carpetaDatos}/base`)
  await migrar(base, ajustes.carpetaSupabase)

  const plataforma: Plataforma = { ajustes, claves, base, verificador: new Verificador(claves) }
  const realtime = await crearRealtime(plataforma)
  const raiz = new Hono()
  raiz.use(
    '*',
    cors({ origin: '*', exposeHeaders: ['*', 'content-range', 'content-profile', 'x-total-count'] }),
  )
  raiz.get('/healthz', (c) => c.text('ok'))
  raiz.route('/rest/v1', crearRest(plataforma))
  raiz.route('/auth/v1', crearAuth(plataforma))
  raiz.route('/storage/v1', crearStorage(plataforma))
  raiz.route('/functions/v1', crearFunciones(plataforma))

  const zocalos = new WebSocketServer({ noServer: true })
  const http = await new Promise<Server>((listo, fallo) => {
    const servidor = serve({ fetch: raiz.fetch, port: ajustes.puerto, hostname: ajustes.anfitrion }, () =>
      listo(servidor as Server),
    )
    servidor.once('error', fallo)
  })
  http.on('upgrade', (peticion, conexion, cabeza) => {
    if (!peticion.url?.startsWith('/realtime/v1/websocket')) return conexion.destroy()
    zocalos.handleUpgrade(peticion, conexion, cabeza, (socket) => realtime.atender(socket, peticion))
  })

  return {
    puerto: (http.address() as AddressInfo).port,
    claves,
    base,
    async cerrar() {
      await realtime.cerrar()
      for (const socket of zocalos.clients) socket.terminate()
      http.closeAllConnections()
      await new Promise((listo) => http.close(listo))
      await base.cerrar()
    },
  }
}
