import { leerConexion, notarRespuesta, probarConexion } from '@/core/conexion/conexion.ts'
import { esDelBackend } from '@/core/conexion/esDelBackend.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'

/** An answer that takes longer raises the question whether the backend is still there. */
const RESPUESTA_NORMAL_MS = 4_000

/**
 * `fetch` that fails as soon as it is known that no backend is there, and not only at the request's own limit.
 *
 * A browser keeps six connections to a server. Six requests that a dead line has swallowed would hold up all others
 * once the line is back, the question whether it is back among them.
 */
export async function enviarPorLaLinea(destino: RequestInfo | URL, opciones: RequestInit): Promise<Response> {
  if (!leerConexion().enLinea && !(await probarConexion())) throw sinLinea()

  const corte = new AbortController()
  const { signal } = opciones
  const seguirLimite = () => corte.abort(signal?.reason)
  if (signal?.aborted) seguirLimite()
  signal?.addEventListener('abort', seguirLimite)
  const duda = setInterval(async () => {
    if (!(await probarConexion())) corte.abort(sinLinea())
  }, RESPUESTA_NORMAL_MS)
  // The backend gives up a statement long before this limit, so the answer was lost with its connection, though the
  // probe on another one gets through.
  const perdida = setTimeout(() => corte.abort(sinLinea()), PACIENCIA_LARGA_MS)
  try {
    // Past the browser's cache, in which a read would wait twenty seconds behind the same one that a dead line has
    // swallowed.
    const respuesta = await fetch(destino, { ...opciones, cache: 'no-store', signal: corte.signal })
    clearTimeout(perdida)
    notarRespuesta(respuesta)
    // The line may die in the middle of a long answer, too.
    const cuerpo = await respuesta.arrayBuffer()
    if (!esDelBackend(respuesta, cuerpo, opciones.method)) throw sinLinea()
    // An answer that says "no content" may not be made with a body, not even with an empty one.
    return new Response(cuerpo.byteLength > 0 ? cuerpo : null, respuesta)
  } catch (causa) {
    if (causa instanceof TypeError) void probarConexion()
    throw causa
  } finally {
    clearInterval(duda)
    clearTimeout(perdida)
    signal?.removeEventListener('abort', seguirLimite)
  }
}

function sinLinea(): TypeError {
  return new TypeError('Failed to fetch: the backend does not answer')
}
