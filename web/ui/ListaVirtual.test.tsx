// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ListaVirtual } from '@/ui/ListaVirtual.tsx'

test('only the rows in sight are drawn, and the one that has the keyboard, but all of them on paper', () => {
  render(
    <ListaVirtual
      etiqueta="Productos"
      elementos={Array.from({ length: 2000 }, (_, i) => String(i))}
      clave={(n) => n}
      altoFila={5}
    >
      {(n) => <button type="button">Producto {n}</button>}
    </ListaVirtual>,
  )
  // Focused before the scroll, so that the row which must outlive it is row 0.
  screen.getByRole('button', { name: 'Producto 0' }).focus()
  // There is no real layout here, so the position is made up. At 16 px to the rem a row of 5 rem
  // is 80 px high, and 80,000 px above the window are 1000 rows.
  vi.spyOn(screen.getByRole('list'), 'getBoundingClientRect').mockReturnValue(new DOMRect(0, -80_000, 0, 0))
  fireEvent.scroll(window)
  expect(screen.getByRole('button', { name: 'Producto 1000' })).toBeTruthy()
  expect(document.activeElement?.textContent).toBe('Producto 0')
  expect(screen.getAllByRole('button').length).toBeLessThan(30)
  // Paper has no more to scroll to.
  fireEvent(window, new Event('beforeprint'))
  expect(screen.getAllByRole('button')).toHaveLength(2000)
  fireEvent(window, new Event('afterprint'))
  // After printing the list goes back to the few rows in sight.
  expect(screen.getAllByRole('button').length).toBeLessThan(30)
})
