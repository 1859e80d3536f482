// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Revelar } from '@/core/movimiento/Revelar.tsx'
import { ItemEscalonado, RevelarEscalonado } from '@/core/movimiento/RevelarEscalonado.tsx'

let alVer: (entradas: { isIntersecting: boolean }[]) => void

beforeEach(() => {
  class Vigia {
    constructor(avisar: typeof alVer) {
      alVer = avisar
    }
    observe() {}
    disconnect() {}
  }
  vi.stubGlobal('IntersectionObserver', Vigia)
})

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

test('a block waits out of sight until it comes into view', () => {
  render(<Revelar delay={0.2}>Hola</Revelar>)
  const { style } = screen.getByText('Hola')
  act(() => alVer([{ isIntersecting: false }]))
  expect([style.opacity, style.translate]).toEqual(['0', '0 18px'])
  act(() => alVer([{ isIntersecting: true }]))
  expect([style.opacity, style.translate, style.transitionDelay]).toEqual(['', '', '0.2s'])
})

test('items come in one after another', () => {
  render(
    <RevelarEscalonado gap={0.5}>
      <ItemEscalonado>uno</ItemEscalonado>
      <section>
        <ItemEscalonado>dos</ItemEscalonado>
      </section>
    </RevelarEscalonado>,
  )
  expect(screen.getByText('dos').style.opacity).toBe('0')
  act(() => alVer([{ isIntersecting: true }]))
  expect(['uno', 'dos'].map((texto) => screen.getByText(texto).style.transitionDelay)).toEqual(['0s', '0.5s'])
})
