// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useHastaLaVista } from '@/ui/useHastaLaVista.tsx'

const VENTAS = Array.from({ length: 138 }, (_, venta) => venta)

function Ventas() {
  // The row that marks the end must be an `li` too; it has no text, so the counts below leave it
  // out.
  const { visibles, fin } = useHastaLaVista(VENTAS, '', 'li')
  return (
    <ul>
      {visibles.map((venta) => (
        <li key={venta}>Venta {venta}</li>
      ))}
      {fin}
    </ul>
  )
}

test('paper gets the whole list, which nobody has scrolled to', () => {
  render(<Ventas />)
  expect(screen.getAllByText(/Venta/)).toHaveLength(30)
  // The listener renders synchronously, so all 138 rows stand there when the event returns,
  // without any scrolling.
  fireEvent(window, new Event('beforeprint'))
  expect(screen.getAllByText(/Venta/)).toHaveLength(138)
})
