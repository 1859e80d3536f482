// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { AnfitrionAvisos, avisar } from '@/ui/avisos.tsx'

test('what comes while a message stands is added to it, and begins anew once it has gone', async () => {
  await import('@/ui/ListaAvisos.tsx')
  vi.useFakeTimers()
  render(<AnfitrionAvisos />)
  // A screen reader has to know the place before something is said there.
  const lugar = document.querySelector('[aria-live]')
  const decir = (...lista: string[]) =>
    act(async () => {
      avisar.nota('Cocina terminó', { lista })
      await vi.advanceTimersByTimeAsync(1_000)
    })
  await decir('Mesa 4')
  await decir('Mesa 4', 'Mesa 5')
  expect(screen.getByText('Mesa 4, Mesa 5').closest('[aria-live]')).toBe(lugar)
  await act(() => vi.advanceTimersByTimeAsync(5_000))
  await decir('Mesa 6')
  expect(screen.getByText('Mesa 6')).toBeDefined()
  vi.useRealTimers()
})
