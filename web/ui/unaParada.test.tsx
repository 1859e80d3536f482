// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { unaParada } from '@/ui/unaParada.ts'

/** Two lines of three controls each, and one more line with a single wide one. */
function Lineas({ sin }: { readonly sin?: string }) {
  const lineas = [['a1', 'a2', 'a3'], ['b1', 'b2', 'b3'], ['c']]
  return (
    <ul ref={unaParada}>
      {lineas.map((linea) => (
        <li key={linea[0]}>
          {linea.map((nombre) => (
            <button key={nombre} type="button" disabled={nombre === sin}>
              {nombre}
            </button>
          ))}
        </li>
      ))}
    </ul>
  )
}

test('the Tab key stops once, where the arrows have led', async () => {
  // Without a real layout the boxes come from the text: the letter gives a row every 50 pixels,
  // the digit a column every 100. "b2" lies at x 200, y 50, while "c" spans x 100 to 390.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    const [fila, columna] = [this.textContent?.[0] ?? '', this.textContent?.[1]]
    const y = 'abc'.indexOf(fila) * 50
    return columna ? new DOMRect(Number(columna) * 100, y, 90, 45) : new DOMRect(100, y, 290, 45)
  })
  const { rerender } = render(<Lineas />)
  // A disabled button is no longer among the controls that get a new `tabIndex`, so it can keep
  // its 0 and has to be left out here.
  const paradas = () =>
    screen
      .getAllByRole<HTMLButtonElement>('button')
      .filter(({ tabIndex, disabled }) => tabIndex === 0 && !disabled)
      .map(({ textContent }) => textContent)
  const pulsar = (key: string) => {
    fireEvent.keyDown(document.activeElement ?? document.body, { key })
    return document.activeElement?.textContent
  }
  expect(paradas()).toEqual(['a1'])
  screen.getByRole('button', { name: 'a2' }).focus()
  // Right goes from b3 to c in reading order. Up from c finds the whole b row 5 pixels away, and
  // the nearer centre decides: b2 scores 5, b1 and b3 5.2. Down from c finds nothing, so the focus
  // stays.
  expect(
    ['ArrowDown', 'ArrowRight', 'ArrowRight', 'ArrowUp', 'ArrowUp', 'End', 'ArrowDown', 'Home'].map(pulsar),
  ).toEqual(['b2', 'b3', 'c', 'b2', 'a2', 'c', 'c', 'a1'])
  pulsar('ArrowDown')
  expect(paradas()).toEqual(['b1'])
  // What rests cannot be reached: another one takes its place.
  rerender(<Lineas sin="b1" />)
  // The observer answers the `disabled` change later, hence the wait; with b1 out, the first
  // visible control becomes the stop.
  await vi.waitFor(() => expect(paradas()).toEqual(['a1']))
})
