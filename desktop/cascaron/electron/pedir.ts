import { Readable } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import { net } from 'electron'
import type { Pedir } from '../Cascaron.ts'
import { comoRespuesta, type Vuelta } from '../comoRespuesta.ts'

/** `net.fetch` would be shorter, but it answers a redirect with what it leads to, as if it came from the first address. */
export const pedir: Pedir = (peticion, { signal } = {}) =>
  new Promise((resolver, rechazar) => {
    signal?.throwIfAborted()
    const ida = net.request({
      url: peticion.url,
      method: peticion.method,
      headers: Object.fromEntries(peticion.headers),
      origin: peticion.headers.get('origin') ?? undefined,
      cache: peticion.cache,
      credentials: 'include',
      redirect: 'manual',
      bypassCustomProtocolHandlers: true,
    })
    const fallar = (causa: unknown) => {
      rechazar(causa)
      ida.abort()
    }
    signal?.addEventListener('abort', () => fallar(signal.reason))
    ida.on('error', rechazar)
    ida.on('redirect', (status, _metodo, location) => {
      resolver(new Response(null, { status, headers: { location } }))
      ida.abort()
    })
    // The answer is a stream, though the shell's types do not say so.
    ida.on('response', (vuelta) => resolver(comoRespuesta(vuelta as unknown as Vuelta, peticion.method)))
    if (!peticion.body) ida.end()
    else {
      // A file to upload may be gone by the time it is sent: that fails the request, not the register.
      const cuerpo = Readable.fromWeb(peticion.body as ReadableStream).on('error', fallar)
      cuerpo.pipe(ida as unknown as NodeJS.WritableStream)
    }
  })
