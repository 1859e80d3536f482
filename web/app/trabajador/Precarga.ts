import { recortar } from '@/app/trabajador/recortar.ts'

export interface Archivo {
  readonly url: string
  /** Digest of the content; null where the name already changes with it. */
  readonly revision: string | null
}

const CACHE = 'tavrix-precarga'
const INICIO = '/index.html'
const A_LA_VEZ = 6
/** The pause before each further attempt at a file. */
const PAUSAS_MS = [1_000, 3_000, 9_000]
/** A dead line may accept a request and never answer: after this long the attempt counts as failed. */
const LIMITE_ARCHIVO_MS = 60_000

/** The files of one build on the device. While a new build waits, the files of both lie side by side. */
export class Precarga {
  readonly #claves: ReadonlyMap<string, string>

  constructor(archivos: readonly Archivo[]) {
    this.#claves = new Map(archivos.map(({ url, revision }) => [url, revision ? `${url}?${revision}` : url]))
  }

  tiene(ruta: string): boolean {
    return this.#claves.has(ruta)
  }

  /** Fetches what is not there yet, or is no file of this build. A file that stays missing fails the whole: half a client would not open. */
  async llenar(): Promise<void> {
    const cache = await caches.open(CACHE)
    const pendientes = this.#claves.entries()
    const traer = async () => {
      for (const [url, clave] of pendientes) {
        const guardada = await cache.match(clave)
        if (guardada && (await this.#esElArchivo(url, guardada))) continue
        // Only the first attempt may take what the browser remembers under a name that never changes its content.
        await insistir(async (intento) =>
          cache.put(clave, await this.#traer(url, intento === 0 && clave === url ? 'default' : 'reload')),
        )
      }
    }
    await Promise.all(Array.from({ length: A_LA_VEZ }, traer))
  }

  /** Removes what only older builds need. */
  async limpiar(): Promise<void> {
    const cache = await caches.open(CACHE)
    const vigentes = new Set([...this.#claves.values()].map((clave) => new URL(clave, location.origin).href))
    const viejas = (await cache.keys()).filter(({ url }) => !vigentes.has(url))
    await Promise.all(viejas.map((peticion) => cache.delete(peticion)))
  }

  inicio(): Promise<Response | undefined> {
    return this.#leer(INICIO)
  }

  /** The browser may have thrown files away for want of space; the network still has them. */
  async responder(peticion: Request): Promise<Response> {
    const ruta = new URL(peticion.url).pathname
    const guardada = await this.#leer(ruta)
    if (!guardada || !esDeSuTipo(ruta, guardada)) return fetch(peticion)
    const rango = peticion.headers.get('range')
    return rango ? recortar(guardada, rango) : guardada
  }

  async #leer(ruta: string): Promise<Response | undefined> {
    const clave = this.#claves.get(ruta)
    return clave ? (await caches.open(CACHE)).match(clave) : undefined
  }

  async #traer(url: string, cache: RequestCache): Promise<Response> {
    const respuesta = await fetch(url, { cache, signal: AbortSignal.timeout(LIMITE_ARCHIVO_MS) })
    if (!respuesta.ok) throw new Error(`${url}: ${respuesta.status}`)
    if (!(await this.#esElArchivo(url, respuesta))) throw new Error(`${url}: another file in its place`)
    // A page load refuses an answer that came by way of a redirection; a copy has forgotten it.
    return respuesta.redirected ? new Response(respuesta.body, respuesta) : respuesta
  }

  async #esElArchivo(url: string, respuesta: Response): Promise<boolean> {
    if (!esDeSuTipo(url, respuesta)) return false
    const contenido = await respuesta.clone().text()
    if (url !== INICIO) return contenido !== ''
    // A start page of another build asks for scripts that this one does not have.
    const guiones = contenido.match(/\/assets\/[\w.-]+\.js/g) ?? []
    return guiones.length > 0 && guiones.every((guion) => this.tiene(guion))
  }
}

/** Hosts answer with a web page where they do not find a file. As a script it would leave the till blank for good. */
function esDeSuTipo(url: string, respuesta: Response): boolean {
  const tipo = respuesta.headers.get('content-type') ?? ''
  switch (url.slice(url.lastIndexOf('.'))) {
    case '.js':
      return /(java|ecma)script/.test(tipo)
    case '.css':
      return tipo.includes('css')
    case '.html':
      return tipo.includes('html')
    default:
      return !tipo.includes('html')
  }
}

async function insistir(tarea: (intento: number) => Promise<void>): Promise<void> {
  for (const [intento, pausa] of PAUSAS_MS.entries()) {
    try {
      return await tarea(intento)
    } catch {
      // The last attempt tells why.
      await new Promise((seguir) => setTimeout(seguir, pausa))
    }
  }
  return tarea(PAUSAS_MS.length)
}
