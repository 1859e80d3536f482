import { readFile, stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import type { Manejador, Pedir } from '../cascaron/Cascaron.ts'
import { archivoEn, esArchivo } from './archivoEn.ts'
import { esNavegacion } from './esNavegacion.ts'
import { guardarEnCache } from './guardarEnCache.ts'
import { limpiarCache } from './limpiarCache.ts'
import { mimeDe } from './mimeDe.ts'
import { rutaCache } from './rutaCache.ts'

export interface CopiaLocal {
  /** The restaurant's origin, asked for at every request: the register may have changed to another restaurant. */
  readonly obtenerOrigen: () => string | null
  /** The client that came with the installer. It counts only when its start page is there. */
  readonly dirCopia: string
  /** Where client files lie that were downloaded since. */
  readonly dirCache: string
  readonly fetchRed: Pedir
  /** Hears of every page that is opened, and whether it came from the copy. */
  readonly alNavegar?: (deCopia: boolean) => void
  readonly limiteNavegacionMs?: number
}

const LIMITE_ARCHIVO_MS = 30_000
const LIMITE_OTROS_MS = 15_000

const DE_SIEMPRE = 'public, max-age=31536000, immutable'
const SIN_GUARDAR = 'no-cache'

/** Never served from the copy: an older service worker would take the place of the page's own. */
const NUNCA_DE_COPIA: ReadonlySet<string> = new Set(['/sw', '/sw.js'])

/**
 * Keeps the point of sale open when the network is missing, slow or failing. It answers on the restaurant's own
 * origin, so a page from the copy has the sign-in and the waiting sales of the one from the network.
 */
export function crearManejador({
  obtenerOrigen,
  dirCopia,
  dirCache,
  fetchRed,
  alNavegar = () => {},
  limiteNavegacionMs = 5_000,
}: CopiaLocal): Manejador {
  limpiarCache(dirCache, Date.now())
  const paginaDeInicio = join(dirCopia, 'index.html')
  const raiz = () => (esArchivo(paginaDeInicio) ? dirCopia : null)

  return (peticion) => {
    const url = URL.parse(peticion.url)
    const origen = obtenerOrigen()
    if (!url || !origen || url.origin !== origen || !/^(GET|HEAD)$/.test(peticion.method)) return null
    return url.pathname.startsWith('/assets/')
      ? responderArchivo(peticion, url.pathname, origen)
      : responderPagina(peticion, url.pathname)
  }

  /** Answers with the nearest copy: a file with a hashed name never changes. */
  async function responderArchivo(peticion: Request, camino: string, origen: string): Promise<Response> {
    const deCopia = archivoEn(raiz(), camino)
    if (deCopia) return respuestaArchivo(peticion, deCopia, DE_SIEMPRE)
    const guardado = rutaCache(dirCache, origen, camino)
    if (guardado && esArchivo(guardado)) {
      void anotarUso(guardado)
      return respuestaArchivo(peticion, guardado, DE_SIEMPRE)
    }
    try {
      const respuesta = await pedirConLimite(peticion, LIMITE_ARCHIVO_MS)
      if (guardado && peticion.method === 'GET' && vieneDe(origen, respuesta)) {
        void guardarEnCache(guardado, respuesta.clone())
      }
      return respuesta
    } catch {
      return new Response('Sin conexión', {
        status: 504,
        headers: { 'content-type': 'text/plain; charset=utf-8' },
      })
    }
  }

  async function responderPagina(peticion: Request, camino: string): Promise<Response> {
    const navegacion = esNavegacion(peticion, camino)
    try {
      const respuesta = await pedirConLimite(peticion, navegacion ? limiteNavegacionMs : LIMITE_OTROS_MS)
      if (navegacion && respuesta.status >= 500 && raiz()) {
        // An unread body would keep its connection.
        await respuesta.body?.cancel()
        throw new Error(`Status ${respuesta.status}`)
      }
      if (navegacion) alNavegar(false)
      return respuesta
    } catch (causa) {
      if (navegacion && raiz()) {
        alNavegar(true)
        // The start page serves every address: the client finds its screen by it.
        return respuestaArchivo(peticion, paginaDeInicio, SIN_GUARDAR)
      }
      const archivo = NUNCA_DE_COPIA.has(camino) ? null : archivoEn(raiz(), camino)
      if (!archivo) throw causa
      return respuestaArchivo(peticion, archivo, SIN_GUARDAR)
    }
  }

  /** The limit is on the wait for the answer; its body may take its time. */
  async function pedirConLimite(peticion: Request, limiteMs: number): Promise<Response> {
    const limite = new AbortController()
    const reloj = setTimeout(() => limite.abort(), limiteMs)
    try {
      return await fetchRed(peticion, { signal: limite.signal })
    } finally {
      clearTimeout(reloj)
    }
  }
}

/** Whether the answer is the file itself: a page in its place would be served as a script for months. */
function vieneDe(origen: string, { status, redirected, url, headers }: Response): boolean {
  return (
    status === 200 &&
    !redirected &&
    (url === '' || URL.parse(url)?.origin === origen) &&
    !(headers.get('content-type') ?? '').includes('text/html')
  )
}

async function respuestaArchivo({ method }: Request, ruta: string, cacheControl: string): Promise<Response> {
  return new Response(method === 'HEAD' ? null : await readFile(ruta), {
    headers: { 'content-type': mimeDe(ruta), 'cache-control': cacheControl, 'x-tavrix-copia': 'local' },
  })
}

/**
 * Notes that a file was used, and leaves the time of its download, from which its age counts. Where that fails, the
 * file is deleted earlier and downloaded again.
 */
async function anotarUso(ruta: string): Promise<void> {
  try {
    await utimes(ruta, new Date(), (await stat(ruta)).mtime)
  } catch {}
}
