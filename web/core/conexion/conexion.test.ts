// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const pedir = vi.fn<typeof fetch>()
/**
 * Even a 500 proves that the backend is there, since it speaks JSON and only statuses from 400 to
 * 499 need a code.
 */
const responder = async () => Response.json({}, { status: 500 })
/**
 * Rejects at once, as a browser does without network, so a probe fails without waiting for its
 * limit of five seconds.
 */
const fallar = async () => {
  throw new TypeError('Failed to fetch')
}

/** The store as a page finds it when it opens. */
async function abrirPagina(enLinea = true) {
  // The store keeps its state in module variables, so only a fresh import gives a new page.
  // `onLine` has to be set before that import, which reads it for the first state.
  vi.resetModules()
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(enLinea)
  return import('@/core/conexion/conexion.ts')
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2027-01-01T20:00:00Z') })
  vi.stubGlobal('fetch', pedir)
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  pedir.mockReset()
  // The last time on line is kept here and would show up in the next test's page.
  localStorage.clear()
})

test('a lost backend is asked again and again until it answers itself, whatever it answers', async () => {
  const { leerConexion, marcarSinConexion } = await abrirPagina()
  pedir.mockImplementation(fallar)
  marcarSinConexion()
  marcarSinConexion()
  expect(leerConexion().enLinea).toBe(false)

  // This is no relapse, so the wait is 0 ms. Both marks share one timer, hence a single request.
  await vi.advanceTimersByTimeAsync(0)
  expect(pedir).toHaveBeenCalledTimes(1)
  // The retry in 15 seconds is already planned, and a further mark neither brings it forward nor
  // adds another.
  marcarSinConexion()
  await vi.advanceTimersByTimeAsync(14_999)
  expect(pedir).toHaveBeenCalledTimes(1)
  pedir.mockImplementation(async () => new Response('Bad Gateway', { status: 502 }))
  await vi.advanceTimersByTimeAsync(1)
  expect(pedir).toHaveBeenCalledTimes(2)
  expect(leerConexion().enLinea).toBe(false)
  // A sign-in page comes with status 200 but is not JSON, so it must not count as the backend.
  pedir.mockImplementation(async () => new Response('<html>Acepta las condiciones del hotel</html>'))
  await vi.advanceTimersByTimeAsync(15_000)
  expect(leerConexion().enLinea).toBe(false)

  pedir.mockImplementation(responder)
  await vi.advanceTimersByTimeAsync(15_000)
  expect(leerConexion()).toEqual({ enLinea: true, ultimaVezEnLinea: Date.now() })
  await vi.advanceTimersByTimeAsync(60_000)
  // Asked at 0, 15, 30 and 45 seconds; the success cancels the timer, so the last minute adds
  // nothing.
  expect(pedir).toHaveBeenCalledTimes(4)
})

test('a backend that answers the question and fails everything else is asked ever more rarely', async () => {
  const { leerConexion, marcarSinConexion, suscribirConexion } = await abrirPagina()
  pedir.mockImplementation(responder)
  // Each return makes the screens read, which fails.
  const mejorar = suscribirConexion(() => {
    // Lost again 50 ms after each return, which is within the five seconds of a relapse. The waits
    // grow from 0 to 1.5, 3, 6, 12 and then 15 seconds, which makes about seven requests in the
    // minute.
    if (leerConexion().enLinea) setTimeout(marcarSinConexion, 50)
  })
  marcarSinConexion()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(pedir.mock.calls.length).toBeLessThan(10)

  // Once it has recovered, the next outage is looked into at once again.
  mejorar()
  // Long enough for the last wait, 15 seconds at most, to run out and for the line to hold beyond
  // five seconds, so that the next loss starts again with no wait.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(leerConexion().enLinea).toBe(true)
  pedir.mockClear()
  marcarSinConexion()
  await vi.advanceTimersByTimeAsync(0)
  expect(pedir).toHaveBeenCalledOnce()
})

test('a question that the line has swallowed does not hold up the next one', async () => {
  const { leerConexion, marcarSinConexion } = await abrirPagina()
  // This promise never settles. The same probe asks again after 1.5 seconds, and that second
  // question gets the answer.
  pedir.mockImplementation(() => new Promise(() => {}))
  marcarSinConexion()
  await vi.advanceTimersByTimeAsync(1_000)
  pedir.mockImplementation(responder)
  await vi.advanceTimersByTimeAsync(500)
  expect(leerConexion().enLinea).toBe(true)
})

test('two who ask at the same time share one request and its answer', async () => {
  const { probarConexion } = await abrirPagina()
  pedir.mockImplementation(responder)
  expect(await Promise.all([probarConexion(), probarConexion()])).toEqual([true, true])
  expect(pedir).toHaveBeenCalledTimes(1)
})

test('a page opened without network tries at once when the browser finds one', async () => {
  const { leerConexion, suscribirConexion } = await abrirPagina(false)
  const oyente = vi.fn()
  suscribirConexion(oyente)
  expect(leerConexion().enLinea).toBe(false)

  pedir.mockImplementation(responder)
  // Changed before the event, because the store reads `onLine` again when it publishes the result.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(true)
  window.dispatchEvent(new Event('online'))
  await vi.advanceTimersByTimeAsync(0)
  expect(leerConexion().enLinea).toBe(true)
  expect(oyente).toHaveBeenCalledTimes(1)
})

test('the last time on line outlives the page', async () => {
  const antes = await abrirPagina()
  antes.marcarEnLinea()
  vi.advanceTimersByTime(60_000)
  // Whatever a till sends all evening says that it is on line, too.
  antes.notarRespuesta(Response.json({}))
  // The answer noted just now is neither published nor stored yet; marking the loss takes the
  // later of both times and writes it, which is how the second page finds it.
  const ultima = Date.now()
  vi.advanceTimersByTime(60_000)
  antes.marcarSinConexion()
  expect(antes.leerConexion()).toEqual({ enLinea: false, ultimaVezEnLinea: ultima })
  const despues = await abrirPagina(false)
  expect(despues.leerConexion()).toEqual({ enLinea: false, ultimaVezEnLinea: ultima })
})
