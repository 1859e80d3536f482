// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { enviarPorLaLinea } from '@/core/conexion/enviarPorLaLinea.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test('a request that went down with its connection ends while the backend is there; a long answer does not', async () => {
  vi.stubGlobal('fetch', async (destino: string, { signal }: RequestInit) => {
    // A stub has to honour the signal itself: this rejects with the reason of the abort, as the
    // real fetch would.
    const cortada = new Promise<never>((_, fallar) =>
      signal?.addEventListener('abort', () => fallar(signal.reason)),
    )
    if (destino.endsWith('/health')) return Response.json({})
    if (destino.endsWith('/perdida')) return cortada
    // The headers of the long answer come at once and only its body takes 30 seconds. The limit
    // for a lost request is cleared with the headers, so it does not cut this one.
    const despacio = new Promise<ArrayBuffer>((listo) =>
      setTimeout(() => listo(new Response('completa!').arrayBuffer()), 30_000),
    )
    return Object.assign(Response.json({}), { arrayBuffer: () => Promise.race([despacio, cortada]) })
  })
  // Caught right away, since the rejection comes while the clock is being advanced and nobody
  // awaits it yet.
  const perdida = enviarPorLaLinea('/perdida', {}).catch(String)
  const larga = enviarPorLaLinea('/larga', {})
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await perdida).toContain('Failed to fetch')
  await vi.advanceTimersByTimeAsync(10_000)
  // "completa!" has nine bytes, so the body has come through whole.
  expect((await (await larga).arrayBuffer()).byteLength).toBe(9)
})

test('where the question itself stands in line, the answers to others tell that the backend is there', async () => {
  // The real one does not follow the test's clock.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const limite = new AbortController()
    setTimeout(() => limite.abort(), ms)
    return limite.signal
  })
  const tras = (ms: number) =>
    new Promise<Response>((listo) => setTimeout(() => listo(Response.json({})), ms))
  vi.stubGlobal('fetch', async (destino: string, { signal }: RequestInit) => {
    const cortada = new Promise<never>((_, fallar) =>
      signal?.addEventListener('abort', () => fallar(signal.reason)),
    )
    // The health question gets no answer of its own and ends only with its limit. `/otra` answers
    // after 6 seconds, `/lenta` after 10.
    return Promise.race([
      cortada,
      ...(destino.endsWith('/health') ? [] : [tras(destino === '/lenta' ? 10_000 : 6_000)]),
    ])
  })
  const lenta = enviarPorLaLinea('/lenta', {})
  void enviarPorLaLinea('/otra', {})
  // At 4 seconds both requests start one shared probe, which would fail at 9 and cut `/lenta` off.
  // The answer to `/otra` at 6 settles it as true, and the probe begun at 8 is still open when
  // `/lenta` answers at 10.
  await vi.advanceTimersByTimeAsync(10_000)
  expect((await lenta).ok).toBe(true)
})

// An empty body passes only with 201 or 204, a body must be JSON, and a refusal from 400 to 499
// must carry a code. Each case breaks one of these.
test.each<[string, Response]>([
  ['a gateway that has lost the backend says 200', new Response('')],
  ['or 404, which a client library takes for "no content"', new Response('', { status: 404 })],
  ['or answers in its own JSON', Response.json({ message: 'no Route matched' }, { status: 404 })],
  ['a network that wants a sign-in shows its page', new Response('<html></html>', { status: 403 })],
])('%s: that is no answer', async (_caso, respuesta) => {
  // The health question succeeds, so the rejection comes from judging the answer itself and not
  // from a failed probe.
  vi.stubGlobal('fetch', async (destino: string) =>
    destino.endsWith('/health') ? Response.json({}) : respuesta,
  )
  await expect(enviarPorLaLinea('/rest/v1/rpc/cobrar_cuenta', { method: 'POST' })).rejects.toThrow(
    'Failed to fetch',
  )
})

// The valid counterparts: empty bodies with 201 and 204, a HEAD judged by `content-range` alone,
// and a 400 that names its code. A 204 also shows that the answer is rebuilt without a body, as
// `Response` would throw otherwise.
test.each<[string, string, Response]>([
  ['a row that is written', 'POST', new Response(null, { status: 201 })],
  ['a function without a result', 'POST', new Response(null, { status: 204 })],
  ['a count', 'HEAD', new Response(null, { headers: { 'content-range': '*/3' } })],
  ['a refusal', 'POST', Response.json({ code: 'P0001', message: 'Abre la caja' }, { status: 400 })],
])('%s is answered as the backend does', async (_caso, method, respuesta) => {
  vi.stubGlobal('fetch', async () => respuesta)
  expect((await enviarPorLaLinea('/', { method })).status).toBe(respuesta.status)
})
