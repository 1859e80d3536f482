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

  /** Fetches what is not there yet. A file that stays missing fails the whole: half a client would not open. */
  async llenar(): Promise<void> {
    const cache = await caches.open(CACHE)
    const pendientes = this.#claves.entries()
    const traer = async () => {
      for (const [url, clave] of pendientes) {
        if (!(await cache.match(clave))) await insistir(() => guardar(cache, url, clave))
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
    const guardada = await this.#leer(new URL(peticion.url).pathname)
    if (!guardada) return fetch(peticion)
    const rango = peticion.headers.get('range')
    return rango ? recortar(guardada, rango) : guardada
  }

  async #leer(ruta: string): Promise<Response | undefined> {
    const clave = this.#claves.get(ruta)
    return clave ? (await caches.open(CACHE)).match(clave) : undefined
  }
}

async function guardar(cache: Cache, url: string, clave: string): Promise<void> {
  const respuesta = await fetch(url, {
    cache: clave === url ? 'default' : 'reload',
    signal: AbortSignal.timeout(LIMITE_ARCHIVO_MS),
  })
  if (!respuesta.ok) throw new Error(`${url}: ${respuesta.status}`)
  // A page load refuses an answer that came by way of a redirection; a copy has forgotten it.
  await cache.put(clave, respuesta.redirected ? new Response(respuesta.body, respuesta) : respuesta)
}

async function insistir(tarea: () => Promise<void>): Promise<void> {
  for (const pausa of PAUSAS_MS) {
    try {
      return await tarea()
    } catch {
      // The last attempt tells why.
      await new Promise((seguir) => setTimeout(seguir, pausa))
    }
  }
  return tarea()
}
