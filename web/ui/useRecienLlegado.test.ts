// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

test('a button is new when it appears, and at once when it stands for something else', () => {
  vi.useFakeTimers()
  const { result, rerender } = renderHook(({ que }) => useRecienLlegado(500, que), {
    initialProps: { que: 'iniciar' },
  })
  const esperar = (ms: number) => act(() => vi.advanceTimersByTime(ms))
  esperar(499)
  expect(result.current).toBe(true)
  esperar(1)
  expect(result.current).toBe(false)
  rerender({ que: 'completar' })
  expect(result.current).toBe(true)
  rerender({ que: 'iniciar' })
  expect(result.current).toBe(true)
  esperar(500)
  expect(result.current).toBe(false)
  vi.useRealTimers()
})
