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
    const cortada = new Promise<never>((_, fallar) =>
      signal?.addEventListener('abort', () => fallar(signal.reason)),
    )
    if (destino.endsWith('/health')) return new Response('{}')
    if (destino.endsWith('/perdida')) return cortada
    const despacio = new Promise<ArrayBuffer>((listo) => setTimeout(() => listo(new ArrayBuffer(9)), 30_000))
    return Object.assign(new Response(), { arrayBuffer: () => Promise.race([despacio, cortada]) })
  })
  const perdida = enviarPorLaLinea('/perdida', {}).catch(String)
  const larga = enviarPorLaLinea('/larga', {})
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await perdida).toContain('Failed to fetch')
  await vi.advanceTimersByTimeAsync(10_000)
  expect((await (await larga).arrayBuffer()).byteLength).toBe(9)
})

test('where the question itself stands in line, the answers to others tell that the backend is there', async () => {
  // The real one does not follow the test's clock.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const limite = new AbortController()
    setTimeout(() => limite.abort(), ms)
    return limite.signal
  })
  const tras = (ms: number) => new Promise<Response>((listo) => setTimeout(() => listo(new Response()), ms))
  vi.stubGlobal('fetch', async (destino: string, { signal }: RequestInit) => {
    const cortada = new Promise<never>((_, fallar) =>
      signal?.addEventListener('abort', () => fallar(signal.reason)),
    )
    return Promise.race([
      cortada,
      ...(destino.endsWith('/health') ? [] : [tras(destino === '/lenta' ? 10_000 : 6_000)]),
    ])
  })
  const lenta = enviarPorLaLinea('/lenta', {})
  void enviarPorLaLinea('/otra', {})
  await vi.advanceTimersByTimeAsync(10_000)
  expect((await lenta).ok).toBe(true)
})
