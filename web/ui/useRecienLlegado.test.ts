// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

test('a button is new from when it can be seen, and at once when it stands for something else', () => {
  // Animation frames are left out of the fake clock, because the stub below holds each callback
  // until the test calls `dibujar`.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let dibujar: FrameRequestCallback = () => {}
  vi.stubGlobal('requestAnimationFrame', (alDibujar: FrameRequestCallback) => {
    dibujar = alDibujar
    return 1
  })
  const { result, rerender } = renderHook(({ que }) => useRecienLlegado(500, que), {
    initialProps: { que: 'iniciar' },
  })
  const esperar = (ms: number) => act(() => vi.advanceTimersByTime(ms))
  // A busy phone has not shown it yet.
  esperar(2_000)
  // Four times the 500 ms have passed, yet the countdown starts only inside the frame.
  expect(result.current).toBe(true)
  dibujar(0)
  esperar(499)
  expect(result.current).toBe(true)
  esperar(1)
  expect(result.current).toBe(false)
  rerender({ que: 'completar' })
  expect(result.current).toBe(true)
  // Going back to an earlier meaning counts as a new arrival too. The frame for "completar" never
  // ran, and `dibujar` now holds the callback of this latest one, from which the full 500 ms
  // count.
  rerender({ que: 'iniciar' })
  expect(result.current).toBe(true)
  dibujar(0)
  esperar(500)
  expect(result.current).toBe(false)
  vi.useRealTimers()
  vi.unstubAllGlobals()
})
