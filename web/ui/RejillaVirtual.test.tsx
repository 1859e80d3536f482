// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { RejillaVirtual } from '@/ui/RejillaVirtual.tsx'

test('the keyboard reaches what is not drawn yet, and keeps its place when that is scrolled away', () => {
  // Gathers what `alElegir` reports, to be compared at the end.
  const elegidos: number[] = []
  render(
    <RejillaVirtual
      etiqueta="Productos"
      elementos={Array.from({ length: 15_000 }, (_, i) => i)}
      clave={String}
      altoFila={4}
      alElegir={(n) => elegidos.push(n)}
    >
      {(n) => `Producto ${n}`}
    </RejillaVirtual>,
  )
  screen.getByRole('button', { name: 'Producto 0' }).focus()
  fireEvent.keyDown(document.activeElement ?? document, { key: 'End' })
  // Counted from 0, the last of 15,000 is 14999. The lookup throws if the key has not brought that
  // element into the document.
  const ultimo = screen.getByRole('button', { name: 'Producto 14999' })
  expect(document.activeElement).toBe(ultimo)

  const rejilla = screen.getByRole('grid')
  // Back to the top, which leaves the focused element far out of sight; were it removed, the focus
  // would fall back to the body.
  rejilla.scrollTop = 0
  fireEvent.scroll(rejilla)
  expect(document.activeElement).toBe(ultimo)
  expect(screen.getAllByRole('button').length).toBeLessThan(50)
  // One stop for the Tab key, however many elements there are.
  expect(screen.getAllByRole('button').filter(({ tabIndex }) => tabIndex === 0)).toEqual([ultimo])
  // The same node as before the scroll, so this also shows that it still reports its own element.
  ultimo.click()
  expect(elegidos).toEqual([14_999])
})

test('a dish that slides into the place of one that has run out takes no press that was meant for that one', async () => {
  const rejilla = (elementos: readonly string[]) => (
    <RejillaVirtual
      etiqueta="Productos"
      elementos={elementos}
      clave={String}
      altoFila={4}
      alElegir={() => {}}
    >
      {(nombre) => nombre}
    </RejillaVirtual>
  )
  // "Flan" moves from the third place to the second, where "Sope" was, while "Taco" stays in the
  // first.
  const { rerender } = render(rejilla(['Taco', 'Sope', 'Flan']))
  rerender(rejilla(['Taco', 'Flan']))
  // Lets a microtask pass, so the block is seen to last beyond the render itself.
  await Promise.resolve()
  const celda = (name: string) => screen.getByRole('gridcell', { name })
  // Only the one that moved ignores the pointer.
  expect([celda('Taco'), celda('Flan')].map(({ style }) => style.pointerEvents)).toEqual(['', 'none'])
})
