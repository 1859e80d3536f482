// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { Link, MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { useIrAlAncla } from '@/platform/marketing/paginas/useIrAlAncla.ts'

/**
 * `#nada` names no element on purpose, to show that the hook then leaves the window alone.
 */
function Pagina() {
  useIrAlAncla()
  return (
    <>
      <Link to="#cocina">a la cocina</Link>
      <Link to="#nada">a nada</Link>
      <Link to="/">arriba</Link>
      <section id="cocina" />
    </>
  )
}

afterEach(() => void vi.useRealTimers())

test('the window goes where the address says, and stays where a reader had already gone', () => {
  vi.useFakeTimers()
  const pasos: string[] = []
  const mover = vi.spyOn(window, 'scrollTo').mockImplementation(() => void pasos.push('arriba'))
  // A `function` and not an arrow, because `this` is the element that was scrolled to.
  vi.spyOn(Element.prototype, 'scrollIntoView').mockImplementation(function (this: Element) {
    pasos.push(this.id)
  })
  const abrir = (entrada: string) =>
    render(
      <MemoryRouter initialEntries={[entrada]}>
        <Pagina />
      </MemoryRouter>,
    )
  const pulsar = (nombre: string) => {
    fireEvent.click(screen.getByRole('link', { name: nombre }))
    // Exactly the wait of the hook, so the scroll has happened when the click returns.
    vi.advanceTimersByTime(80)
  }
  const { unmount } = abrir('/#cocina')
  expect(pasos).toEqual([])
  vi.advanceTimersByTime(80)
  for (const enlace of ['a nada', 'a la cocina', 'a la cocina', 'arriba']) pulsar(enlace)
  // The first comes from opening the page, the missing anchor adds nothing, and the same link
  // pressed twice counts twice.
  expect(pasos).toEqual(['cocina', 'cocina', 'cocina', 'arriba'])
  unmount()

  // The page had come drawn, and its code late.
  vi.spyOn(window, 'scrollY', 'get').mockReturnValue(900)
  mover.mockClear()
  // The first entry of a router has the key `default`; together with a window at 900 it counts as
  // already read.
  abrir('/')
  expect(mover).not.toHaveBeenCalled()
})
