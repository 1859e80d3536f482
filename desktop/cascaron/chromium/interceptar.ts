import type { Manejador, Reglas } from '../Cascaron.ts'
import type { Sesion } from './Conexion.ts'

export interface Intercepcion {
  readonly reglas: Reglas
  readonly manejador: Manejador
  /** The id of the page's main frame; a worker has none. */
  readonly marcoPrincipal?: string
  /** Whether the page's window has shown nothing yet. */
  readonly estaVacia?: () => boolean
  /** Whether the app itself leads the window to this address; only what pages and servers want is judged. */
  readonly esPropia?: (url: string) => boolean
  /** Answers what the page's bridge asks; undefined for requests that are meant for the network. */
  readonly contestar?: (cabeceras: Headers, marco: string) => unknown
}

/** Judges where pages go before the request leaves, and has the app answer what it can. */
export function interceptar(sesion: Sesion, intercepcion: Intercepcion): void {
  const { reglas, manejador, marcoPrincipal, estaVacia, esPropia, contestar } = intercepcion
  sesion.on('Fetch.requestPaused', async (pausada) => {
    const { requestId, frameId, resourceType, redirectedRequestId } = pausada
    const { url, method } = pausada.request
    const headers = new Headers(pausada.request.headers)
    try {
      const contestacion = contestar?.(headers, frameId)
      if (contestacion !== undefined) {
        await cumplir(requestId, Response.json(contestacion))
        return
      }
      if (resourceType === 'Document' && frameId === marcoPrincipal && !esPropia?.(url)) {
        const permitida = redirectedRequestId ? reglas.redireccion(url) : reglas.navegacion(url)
        if (!permitida) {
          await sesion.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
          if (estaVacia?.()) await sesion.send('Page.close')
          return
        }
      }
      // The browser does not hand over a request's body, so the handler answers no request that has one.
      const respuesta = url.startsWith('https:') && (await manejador(await conGalletas(url, method, headers)))
      if (respuesta) await cumplir(requestId, respuesta)
      else await sesion.send('Fetch.continueRequest', { requestId })
    } catch {
      // The page may have gone elsewhere meanwhile, which ends its request.
      sesion.send('Fetch.failRequest', { requestId, errorReason: 'ConnectionFailed' })
    }
  })
  sesion.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] })

  /** The request with its cookies, which the browser adds only to what it sends itself. */
  async function conGalletas(url: string, method: string, headers: Headers): Promise<Request> {
    const { cookies } = await sesion
      .send('Network.getCookies', { urls: [url] })
      .catch(() => ({ cookies: [] }))
    if (cookies.length > 0)
      headers.set('cookie', cookies.map(({ name, value }) => `${name}=${value}`).join('; '))
    return new Request(url, { method, headers })
  }

  async function cumplir(requestId: string, respuesta: Response): Promise<void> {
    await sesion.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: respuesta.status,
      responseHeaders: Array.from(respuesta.headers, ([name, value]) => ({ name, value })),
      body: Buffer.from(await respuesta.arrayBuffer()).toString('base64'),
    })
  }
}
