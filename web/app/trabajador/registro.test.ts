// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

// registro.ts keeps its state in module variables, among them the flag that lets it start only
// once, so each test needs a fresh copy. DEV has to be false, or admiteServiceWorker refuses.
beforeEach(() => {
  vi.resetModules()
  vi.stubEnv('DEV', false)
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Imports only after navigator is replaced, and dynamically, so that the test gets the copy made
 * since the reset.
 */
async function activar(register: (guion: string) => Promise<unknown>): Promise<void> {
  vi.stubGlobal('navigator', { serviceWorker: { register } })
  const { activarModoSinInternet } = await import('@/app/trabajador/registro.ts')
  activarModoSinInternet()
}

test('tills open without network also on a host that answers unknown addresses with the page', async () => {
  const register = vi.fn(async (guion: string) => {
    // Only a SecurityError leads on to /sw.js; another failure would wait for the next attempt.
    if (guion === '/sw') throw new DOMException('The script has an unsupported MIME type', 'SecurityError')
    return Object.assign(new EventTarget(), { installing: null, waiting: null })
  })
  await activar(register)
  await vi.waitFor(() => expect(register).toHaveBeenLastCalledWith('/sw.js', { scope: '/pos' }))
})

test('a till whose first worker failed registers again until one is active', async () => {
  const trabajador = () => Object.assign(new EventTarget(), { state: 'installing' })
  const registros = [trabajador(), trabajador(), trabajador()].map((installing) =>
    Object.assign(new EventTarget(), { installing, waiting: null, active: null as unknown }),
  )
  // The running call is already counted, so the first one gets registros[0].
  const register = vi.fn(async () => registros[register.mock.calls.length - 1])
  const pasarA = (vez: number, state: string) => {
    const installing = registros[vez]?.installing
    installing && Object.assign(installing, { state }).dispatchEvent(new Event('statechange'))
  }
  await activar(register)
  await vi.advanceTimersByTimeAsync(0)
  pasarA(0, 'redundant')
  // The pause doubles with each attempt: 30,000 ms before the second, 60,000 before the third.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(register).toHaveBeenCalledTimes(2)
  pasarA(1, 'redundant')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(register).toHaveBeenCalledTimes(3)
  // Set before the events, because a worker that turns redundant causes another attempt only while
  // the registration has no active one.
  Object.assign(registros[2] ?? {}, { active: {} })
  pasarA(2, 'activated')
  // Replaced by a new build much later.
  pasarA(2, 'redundant')
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(register).toHaveBeenCalledTimes(3)
})

test.each([
  ['with network', true, 1],
  ['without it, where only the copies can open the page', false, 0],
])('a new build whose worker never takes over is reloaded from the network: %s', async (_, hayRed, veces) => {
  // Stays installed whatever message it gets, so relevar never finishes and the time limit
  // decides.
  const waiting = Object.assign(new EventTarget(), { state: 'installed', postMessage: vi.fn() })
  const unregister = vi.fn(async () => true)
  const reload = vi.fn()
  vi.stubGlobal('fetch', async () =>
    hayRed ? new Response() : Promise.reject(new TypeError('Failed to fetch')),
  )
  vi.spyOn(window.location, 'reload').mockImplementation(reload)
  await activar(async () =>
    Object.assign(new EventTarget(), {
      installing: null,
      waiting,
      active: {},
      unregister,
      update: async () => {},
    }),
  )
  await vi.advanceTimersByTimeAsync(0)
  // No reset has happened since activar, so this is the same module, with the registration already
  // stored.
  const { aplicarNuevaVersion } = await import('@/app/trabajador/registro.ts')
  void aplicarNuevaVersion()
  // 9,000 ms is still within the limit of 10,000; the 5,000 that follow make 14,000 and pass it.
  await vi.advanceTimersByTimeAsync(9_000)
  expect(reload).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(5_000)
  expect([unregister, reload].map(({ mock }) => mock.calls.length)).toEqual([veces, 1])
})
