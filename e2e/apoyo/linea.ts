import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http'
import { createServer as createServerSeguro } from 'node:https'
import { type AddressInfo, connect, type Socket } from 'node:net'
import { test } from '@playwright/test'

/** What becomes of a request on its way. */
type Trato =
  | 'pasa'
  /** The connection breaks before anything has reached the backend. */
  | 'rechaza'
  /** The request is accepted and never answered, not even once the line is mended. */
  | 'calla'
  /** The backend does the work, and its answer gets lost. */
  | 'pierdeRespuesta'
  /**
   * The same, for the next write alone: the browser sends it again by itself, unasked, and shows the page the second
   * answer. A journey in which that does not happen fails.
   */
  | 'pierdeUna'
  | { readonly tardaMs: number }

interface Linea {
  /** An address of the backend as it is reached through this line. */
  hacia(direccion: string): string
  /** Treats requests so from now on; with a pattern only those whose path matches it, while all others pass. */
  poner(trato: Trato, ruta?: RegExp): void
  cerrar(): Promise<void>
}

interface Cifrado {
  readonly key: string
  readonly cert: string
}

/** A line between browser and backend that a journey can spoil and mend while a page is open. */
export async function abrirLinea(cifrado?: Cifrado): Promise<Linea> {
  const destino = { host: '127.0.0.1', port: Number(new URL(test.info().project.use.baseURL ?? '').port) }
  let trato: Trato = 'pasa'
  let afectadas: RegExp | undefined
  const tratoDe = ({ url = '' }: IncomingMessage) => (!afectadas || afectadas.test(url) ? trato : 'pasa')
  /** The write whose answer is to get lost, or was lost and has not come again. */
  let porRepetir: 'ninguna' | 'la que venga' | { readonly peticion: string } = 'ninguna'
  const exigirRepetida = () => {
    const falta = porRepetir
    porRepetir = 'ninguna'
    if (falta !== 'ninguna')
      throw new Error(`Sent once: ${typeof falta === 'object' ? falta.peticion : falta}`)
  }

  function pierdeEsta({ method = '', url = '' }: IncomingMessage): boolean {
    if (method === 'GET' || method === 'HEAD' || method === 'OPTIONS') return false
    const peticion = `${method} ${url}`
    if (porRepetir === 'la que venga') {
      porRepetir = { peticion }
      return true
    }
    if (typeof porRepetir === 'object' && porRepetir.peticion === peticion) porRepetir = 'ninguna'
    return false
  }

  async function atender(peticion: IncomingMessage, respuesta: ServerResponse): Promise<void> {
    const suyo = tratoDe(peticion)
    if (suyo === 'rechaza') return void peticion.socket.destroy()
    if (suyo === 'calla') return void peticion.resume()
    const sePierde = suyo === 'pierdeRespuesta' || (suyo === 'pierdeUna' && pierdeEsta(peticion))
    const cuerpo: Buffer[] = []
    if (typeof suyo === 'object') {
      for await (const parte of peticion) cuerpo.push(parte)
      await new Promise((seguir) => setTimeout(seguir, suyo.tardaMs))
    }

    const { method, url, headers } = peticion
    const ida = request({ ...destino, method, path: url, headers }, (vuelta) => {
      if (sePierde) {
        vuelta.resume().on('end', () => peticion.socket.destroy())
        return
      }
      respuesta.writeHead(vuelta.statusCode ?? 502, vuelta.headers)
      vuelta.pipe(respuesta)
    })
    ida.on('error', () => peticion.socket.destroy())
    // A browser that gives up undoes neither what the backend is at nor what is still on its way there.
    if (typeof suyo === 'object') ida.end(Buffer.concat(cuerpo))
    else peticion.pipe(ida)
  }

  const recibir = (peticion: IncomingMessage, respuesta: ServerResponse) => void atender(peticion, respuesta)
  const servidor = cifrado ? createServerSeguro(cifrado, recibir) : createServer(recibir)
  // Browsers repeat a request by themselves on a connection that has served before. These outlast a person's typing.
  servidor.keepAliveTimeout = 60_000
  const conexiones = new Set<Socket>()
  servidor.on('connection', (conexion) => {
    conexiones.add(conexion)
    conexion.on('close', () => conexiones.delete(conexion))
    conexion.on('error', () => conexion.destroy())
  })

  /** The open change feeds, by the browser's end. */
  const canales = new Map<Socket, Socket>()
  servidor.on('upgrade', (peticion: IncomingMessage, conexion: Socket, cabeza: Buffer) => {
    const suyo = tratoDe(peticion)
    if (suyo === 'rechaza') return conexion.destroy()
    if (suyo === 'calla') return
    const ida = connect(destino, () => {
      const cabeceras = Object.entries(peticion.headers).map(([nombre, valor]) => `${nombre}: ${valor}\r\n`)
      ida.write(`GET ${peticion.url} HTTP/1.1\r\n${cabeceras.join('')}\r\n`)
      ida.write(cabeza)
      ida.pipe(conexion).pipe(ida)
    })
    canales.set(conexion, ida)
    ida.on('error', () => conexion.destroy())
    conexion.on('close', () => {
      canales.delete(conexion)
      ida.destroy()
    })
  })

  await new Promise<void>((listo) => servidor.listen(0, '127.0.0.1', listo))
  const { port } = servidor.address() as AddressInfo
  const cortar = (cuales: Iterable<Socket>) => {
    for (const conexion of cuales) conexion.destroy()
  }
  return {
    hacia(direccion) {
      const url = new URL(direccion)
      return `${cifrado ? 'https' : 'http'}://${url.hostname}:${port}${direccion.slice(url.origin.length)}`
    },
    poner(nuevo, ruta) {
      exigirRepetida()
      if (nuevo === 'pierdeUna') porRepetir = 'la que venga'
      trato = nuevo
      afectadas = ruta
      if (ruta) return
      if (nuevo === 'rechaza') cortar(conexiones)
      // An open feed falls silent with the line, and breaks when the line is another again.
      if (nuevo !== 'calla') return cortar(canales.keys())
      for (const [conexion, ida] of canales) {
        conexion.unpipe(ida)
        ida.unpipe(conexion)
      }
    },
    async cerrar() {
      cortar(conexiones)
      await new Promise((listo) => servidor.close(listo))
      exigirRepetida()
    },
  }
}
