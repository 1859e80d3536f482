import { randomUUID } from 'node:crypto'
import { type FSWatcher, mkdtempSync, realpathSync, watch } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { HttpBindings } from '@hono/node-server'
import { type Context, Hono } from 'hono'
import { cuentaPara, direccionDe, sinDireccionPropia } from '../auth/peticion.ts'
import { ErrorDeIdentidad, portadorDe } from '../identidad.ts'
import { leerBytes } from '../leerBytes.ts'
import { exigirMesurado } from '../leerJson.ts'
import type { Plataforma } from '../plataforma.ts'
import { Equipo } from './equipo.ts'
import { ErrorDeArranque, Obrero, type Pedido, SinMemoria, TiempoAgotado } from './obrero.ts'
import { entornoDe, exigeToken, leerFuentes } from './proyecto.ts'

/**
 * The most that a request for a function may bring, from visitors and from whoever has signed in: it is some text, as
 * files go to the storage.
 */
const cuerpos = {
  visita: { bytes: 100_000, piezas: 5_000 },
  persona: { bytes: 1_000_000, piezas: 30_000 },
}

/** Threads beside the first of each function, for all together: each takes some 25 MB, and anybody can start them. */
const hilosDeMas = 8

export interface Funciones {
  readonly rutas: Hono<{ Bindings: HttpBindings }>
  cerrar(): Promise<void>
}

/**
 * Serves the project's functions, each in threads of its own that start with its first request. They stay as they were at
 * the start: those of a newer version, which an update lays there, count on a database that is yet to come.
 */
export function crearFunciones(plataforma: Plataforma): Funciones {
  const { vigilarFunciones } = plataforma.ajustes
  // Modules are known by the paths to which links lead.
  const carpetaSupabase = realpathSync(plataforma.ajustes.carpetaSupabase)
  const carpeta = join(carpetaSupabase, 'functions')
  const equipos = new Map<string, Equipo>()
  let fuentes = leerFuentes(carpetaSupabase)
  let retirados: Equipo[] = []
  const vigia: FSWatcher | null = vigilarFunciones
    ? watch(carpeta, { recursive: true, persistent: false }, renovar).on('error', (causa) =>
        console.error('Changes of functions will not be noticed until the next start:', causa),
      )
    : null
  let zocalos: string | undefined

  const ronda = setInterval(() => {
    for (const equipo of [...equipos.values(), ...retirados]) equipo.revisar()
    retirados = retirados.filter((equipo) => !equipo.vacio)
  }, 1000).unref()

  // Starts every function anew after any change, since they share code.
  function renovar(): void {
    fuentes = leerFuentes(carpetaSupabase)
    for (const equipo of equipos.values()) equipo.retirar()
    retirados.push(...equipos.values())
    equipos.clear()
  }

  function zocaloNuevo(): string {
    const nombre = randomUUID().slice(0, 8)
    if (process.platform === 'win32') return `\\\\.\\pipe\\tavrix-${nombre}`
    // The path of a socket may have some hundred characters: the data folder's could be longer.
    zocalos ??= mkdtempSync(join(tmpdir(), 'tavrix-'))
    return join(zocalos, nombre)
  }

  function equipoDe(nombre: string, puerto: number): Equipo {
    const conocido = equipos.get(nombre)
    if (conocido) return conocido
    const archivo = join(carpeta, nombre, 'index.ts')
    const suyas = fuentes
    const equipo = new Equipo(
      () =>
        new Obrero({ nombre, archivo, fuentes: suyas, zocalo: zocaloNuevo() }, entornoDe(plataforma, puerto)),
      () => {
        const todos = [...equipos.values()]
        const deMas = todos.reduce((suma, { hilos }) => suma + Math.max(hilos - 1, 0), 0)
        return deMas < hilosDeMas || todos.some((otro) => otro.ceder())
      },
    )
    equipos.set(nombre, equipo)
    return equipo
  }

  const rutas = new Hono<{ Bindings: HttpBindings }>()
  rutas.all('/:nombre/*', async (c) => {
    const nombre = c.req.param('nombre')
    if (!/^[a-z\d][\w-]*$/i.test(nombre) || !fuentes.has(join(carpeta, nombre, 'index.ts'))) {
      return rechazar(404, 'NOT_FOUND', 'Requested function was not found')
    }
    // A browser asks for permission before it shows any token: the function itself answers.
    if (c.req.method !== 'OPTIONS' && exigeToken(fuentes.get(join(carpetaSupabase, 'config.toml')), nombre)) {
      const token = portadorDe(c.req.raw.headers)
      if (!token) return rechazar(401, 'UNAUTHORIZED_NO_AUTH_HEADER', 'Missing authorization header')
      try {
        await plataforma.verificador.reclamos(token)
      } catch (causa) {
        if (!(causa instanceof ErrorDeIdentidad)) throw causa
        return rechazar(401, 'UNAUTHORIZED_INVALID_JWT', 'Invalid JWT')
      }
    }
    const equipo = equipoDe(nombre, c.env.incoming.socket.localPort ?? plataforma.ajustes.puerto)
    try {
      const pedido = await pedidoDe(plataforma, c)
      if (!pedido) return rechazar(413, 'PAYLOAD_TOO_LARGE', 'Request body too large', demasiado)
      const respuesta = await equipo.atender(pedido)
      // Functions answer on the site's own origin, where a page of theirs could act as its visitor.
      if (/^text\/html\b/i.test(respuesta.headers.get('content-type') ?? '')) {
        respuesta.headers.set('content-type', 'text/plain; charset=utf-8')
      }
      return respuesta
    } catch (causa) {
      if (causa instanceof ErrorDeArranque) {
        return rechazar(503, 'BOOT_ERROR', 'Function failed to start (please check logs)')
      }
      if (causa instanceof SinMemoria) {
        return rechazar(503, 'WORKER_LIMIT', 'The function has too much to read, try again')
      }
      if (causa instanceof TiempoAgotado) {
        return rechazar(504, 'IDLE_TIMEOUT', 'The function did not answer in time')
      }
      console.error(`Function ${nombre} left a request unanswered:`, causa)
      return rechazar(546, 'WORKER_LIMIT', 'The function ended before it answered (please check logs)')
    }
  })

  return {
    rutas,
    async cerrar() {
      clearInterval(ronda)
      vigia?.close()
      await Promise.all([...equipos.values(), ...retirados].map((equipo) => equipo.cerrar()))
      if (zocalos) await rm(zocalos, { recursive: true, force: true })
    },
  }
}

/** Null when the body is too long. */
async function pedidoDe(
  { verificador, sinLeer }: Plataforma,
  c: Context<{ Bindings: HttpBindings }>,
): Promise<Pedido | null> {
  const { incoming, outgoing } = c.env
  const { pathname, search } = new URL(c.req.url)
  // Who has no valid token is a visitor here, whatever the function makes of him. One that has ended was somebody's: he is
  // to hear that, and not that he sends too much.
  const { rol, quien = '' } = await verificador.identidad(c.req.raw).then(
    (identidad) => ({ rol: identidad.rol, quien: cuentaPara(c, identidad) }),
    (causa) => ({
      rol: Object(causa).codigo === 'PGRST303' ? 'authenticated' : 'anon',
      quien: cuentaPara(c),
    }),
  )
  const { bytes, piezas } = cuerpos[rol === 'anon' ? 'visita' : 'persona']
  const largo = Number(incoming.headers['content-length'] ?? (c.req.raw.body ? bytes : 0))
  if (largo > bytes) return null
  sinLeer.anotar(outgoing, quien, largo)
  if (sinLeer.debeLeer(quien)) throw new SinMemoria()
  const cuerpo = await leerBytes(c.req.raw, bytes)
  if (!cuerpo) return null
  try {
    exigirMesurado(cuerpo.toString('latin1'), piezas)
  } catch {
    return null
  }
  return {
    quien,
    metodo: c.req.method,
    ruta: pathname.slice('/functions/v1'.length) + search,
    // Functions limit tries by address.
    cabeceras: { ...sinDireccionPropia(incoming.headers), 'x-forwarded-for': direccionDe(c) ?? '127.0.0.1' },
    cuerpo,
  }
}

/** What the functions themselves would say: whoever calls them reads `error`. */
const demasiado = 'La petición es demasiado grande'

function rechazar(estado: number, codigo: string, mensaje: string, error?: string): Response {
  return Response.json(
    { code: codigo, message: mensaje, error },
    { status: estado, headers: { 'access-control-allow-origin': '*' } },
  )
}
