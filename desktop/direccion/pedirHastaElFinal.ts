import type { Pedir } from '../cascaron/Cascaron.ts'

const MAX_SALTOS = 20

/** Follows redirects, and tells where they ended. The limit is for the whole way. */
export async function pedirHastaElFinal(
  pedir: Pedir,
  url: string,
  { method, limiteMs }: { readonly method: 'GET' | 'HEAD'; readonly limiteMs: number },
): Promise<{ readonly url: string; readonly respuesta: Response }> {
  const signal = AbortSignal.timeout(limiteMs)
  let actual = url
  for (let salto = 0; salto <= MAX_SALTOS; salto++) {
    const respuesta = await pedir(new Request(actual, { method, cache: 'no-store' }), { signal })
    const siguiente = respuesta.status >= 300 && respuesta.status < 400 && respuesta.headers.get('location')
    // Nobody reads the body, and an unread one keeps its connection.
    await respuesta.body?.cancel()
    if (!siguiente) return { url: actual, respuesta }
    actual = new URL(siguiente, actual).href
  }
  throw new Error(`Too many redirects from ${url}`)
}
