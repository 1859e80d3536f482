import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { serve } from '@hono/node-server'
import { type Context, Hono } from 'hono'
import { cors } from 'hono/cors'
import { WebSocketServer } from 'ws'
import type { Ajustes } from './ajustes.ts'
import { crearAuth } from './auth/auth.ts'
import { type Claves, leerOCrearClaves } from './claves.ts'
import { BaseDatos } from './database/base.ts'
import { migrar } from './database/migraciones.ts'
import { crearEstaticos } from './estaticos/estaticos.ts'
import { crearFunciones } from './functions/functions.ts'
import { Verificador } from './identidad.ts'
import type { Plataforma } from './plataforma.ts'
import { crearRealtime } from './realtime/realtime.ts'
import { crearRest } from './rest/rest.ts'
import { sembrar } from './semilla/sembrar.ts'
import { crearStorage } from './storage/storage.ts'

export interface Servidor {
  readonly puerto: number
  readonly claves: Claves
  readonly base: BaseDatos
  cerrar(): Promise<void>
}

/** Pages of any origin may call the interfaces; a project's functions decide that for themselves. */
const abierta = cors({
  origin: '*',
  exposeHeaders: ['*', 'content-range', 'content-profile', 'x-total-count'],
})

const sinBase = (c: Context) => c.json({ message: 'The database is not available, try again' }, 503)

/** What escaped every handler concerns one request at most: the others go on. */
const registrarEscapado = (causa: unknown) => console.error('Unexpected error:', causa)

/** Opens the database, brings it up to date and serves everything on one port. */
export async function abrirServidor(ajustes: Ajustes): Promise<Servidor> {
  const claves = await leerOCrearClaves(ajustes.carpetaDatos, ajustes.claveDemo)
  const base = await BaseDatos.abrir(`${ajustes.carpetaDatos}/base`)
  await migrar(base, ajustes.carpetaSupabase)

  const plataforma: Plataforma = { ajustes, claves, base, verificador: new Verificador(claves) }
  if (ajustes.cargarDemo) await sembrar(plataforma)
  const realtime = await crearRealtime(plataforma)
  const funciones = crearFunciones(plataforma)

  const raiz = new Hono()
  raiz.onError((causa, c) => {
    if (base.cerrada) return sinBase(c)
    // An upload that its sender broke off is no error of ours.
    if (!c.req.raw.signal.aborted) console.error(`${c.req.method} ${c.req.path}:`, causa)
    return c.json({ message: 'Internal server error' }, 500)
  })
  raiz.get('/healthz', (c) => (base.cerrada ? sinBase(c) : c.text('ok')))
  raiz.route('/functions/v1', funciones.rutas)
  const salas = {
    '/rest/v1': crearRest(plataforma),
    '/auth/v1': crearAuth(plataforma),
    '/storage/v1': crearStorage(plataforma),
  }
  for (const [camino, sala] of Object.entries(salas)) {
    raiz.use(`${camino}/*`, abierta, (c, seguir) => (base.cerrada ? Promise.resolve(sinBase(c)) : seguir()))
    raiz.route(camino, sala)
    raiz.all(`${camino}/*`, (c) => c.json({ message: 'Not found' }, 404))
  }
  raiz.route('/', crearEstaticos(plataforma))

  // Clients only send what they want to hear; the default would take 100 MB from anybody.
  const zocalos = new WebSocketServer({ noServer: true, maxPayload: 1_000_000 })
  const http = await new Promise<Server>((listo, fallo) => {
    const servidor = serve({ fetch: raiz.fetch, port: ajustes.puerto, hostname: ajustes.anfitrion }, () =>
      listo(servidor as Server),
    )
    servidor.once('error', fallo)
  })
  process.on('uncaughtException', registrarEscapado).on('unhandledRejection', registrarEscapado)
  http.on('upgrade', (peticion, conexion, cabeza) => {
    conexion.on('error', () => conexion.destroy())
    if (!peticion.url?.startsWith('/realtime/v1/websocket')) return conexion.destroy()
    zocalos.handleUpgrade(peticion, conexion, cabeza, (socket) => realtime.atender(socket, peticion))
  })

  return {
    puerto: (http.address() as AddressInfo).port,
    claves,
    base,
    async cerrar() {
      await realtime.cerrar().catch((causa) => {
        // A database that is gone already has no subscriptions left to end.
        if (!base.cerrada) throw causa
      })
      for (const socket of zocalos.clients) socket.terminate()
      http.closeAllConnections()
      await new Promise((listo) => http.close(listo))
      await funciones.cerrar()
      await base.cerrar()
      process.off('uncaughtException', registrarEscapado).off('unhandledRejection', registrarEscapado)
    },
  }
}
