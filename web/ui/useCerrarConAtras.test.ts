// @vitest-environment happy-dom
import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'

/**
 * Calls are only counted: nothing navigates, so the entry on top stays as the test left it.
 */
const atras = vi.spyOn(history, 'back').mockImplementation(() => {})

beforeEach(() => {
  vi.useFakeTimers()
  history.replaceState({}, '', '/mesas')
})
afterEach(() => {
  // Unmounting comes before the real timers return, so what it schedules stays on the fake clock,
  // and before the count is cleared, so its calls do not reach the next test.
  cleanup()
  vi.useRealTimers()
  atras.mockClear()
})

function abrirCapa() {
  const { unmount } = renderHook(() => useCerrarConAtras(() => {}))
  vi.runAllTimers()
  return unmount
}

test('a layer that closes takes its entry out of the history', () => {
  const cerrar = abrirCapa()
  expect(history.state).toEqual({ capa: 1 })
  cerrar()
  vi.runAllTimers()
  expect(atras).toHaveBeenCalledOnce()
})

test('one that goes with its page leaves the entry to the page that follows, or to the next layer', () => {
  // Opened and closed at once; the address changes before the timers run, so closing finds another
  // page's entry on top.
  abrirCapa()()
  history.replaceState({}, '', '/entrar')
  vi.runAllTimers()
  expect(atras).not.toHaveBeenCalled()

  const cerrar = abrirCapa()
  const entradas = history.length
  cerrar()
  // Mounted before the timers of the closing layer have run: it takes over the entry, and the
  // history grows no longer.
  abrirCapa()
  expect([atras.mock.calls.length, history.length]).toEqual([0, entradas])
})
