/*
 * Drives the reloader on a fake clock, which stands in for its timers and for `Date.now()` alike,
 * and counts how often the reload runs. Time moves just where a test advances it, so waits are
 * exact to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { crearRecargador } from '@/core/cambios/crearRecargador.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** A reload that lasts until `terminar` is called. */
function recargaLenta() {
  // `terminar` gets its real value when the reload starts, so callers receive a wrapper that looks
  // it up late.
  let terminar = () => {}
  const recargar = vi.fn(() => new Promise<void>((listo) => (terminar = listo)))
  return { recargar, terminar: () => terminar() }
}

test('a burst brings one reload after its last notice', async () => {
  const recargar = vi.fn()
  const recargador = crearRecargador(recargar, { esperaMs: 500 })
  for (let i = 0; i < 10; i++) {
    recargador.pedir()
    await vi.advanceTimersByTimeAsync(30)
  }
  // The last notice came at 270 ms and the clock stands at 300: 769 is still too early, 770 is
  // due.
  await vi.advanceTimersByTimeAsync(469)
  expect(recargar).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(recargar).toHaveBeenCalledTimes(1)
})

test('a stream that never pauses brings a reload every two seconds', async () => {
  const recargar = vi.fn()
  const recargador = crearRecargador(recargar, { esperaMs: 500 })
  // Notices fall at 0 to 4000 ms. Reloads come at 2000 and 4000; the last notice opens a third
  // window, still waiting at 4100.
  for (let i = 0; i < 41; i++) {
    recargador.pedir()
    await vi.advanceTimersByTimeAsync(100)
  }
  expect(recargar).toHaveBeenCalledTimes(2)
})

test('whatever is asked for during a reload brings exactly one more, also after a failure', async () => {
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {})
  const recargar = vi.fn().mockRejectedValueOnce(new Error('sin red'))
  const recargador = crearRecargador(recargar)
  recargador.ya()
  recargador.ya()
  recargador.ya()
  await vi.runAllTimersAsync()
  expect(recargar).toHaveBeenCalledTimes(2)
  expect(registro).toHaveBeenCalledWith('[recarga] falló', new Error('sin red'))
})

test('nothing follows a cancelled reload', async () => {
  const { recargar, terminar } = recargaLenta()
  const recargador = crearRecargador(recargar)
  recargador.ya()
  recargador.ya()
  recargador.pedir()
  // Drops the timer of `pedir` and also the repeat that the second `ya` had noted.
  recargador.cancelar()
  recargador.pedir()
  terminar()
  await vi.runAllTimersAsync()
  expect(recargar).toHaveBeenCalledTimes(1)
})
