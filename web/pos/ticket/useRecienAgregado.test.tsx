// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useRecienAgregado } from '@/pos/ticket/useRecienAgregado.ts'

function Ticket({ lineas }: { readonly lineas: Parameters<typeof useRecienAgregado>[0] }) {
  return (
    <ul ref={useRecienAgregado(lineas)}>
      {lineas.map(({ id }) => (
        <li key={id}>{id}</li>
      ))}
    </ul>
  )
}

test('what was just added comes into sight, and what was taken off moves nothing', () => {
  const vistas: (string | null)[] = []
  vi.spyOn(Element.prototype, 'scrollIntoView').mockImplementation(function (this: Element) {
    vistas.push(this.textContent)
  })
  const taco = { id: 'taco', quantity: 1 }
  const agua = { id: 'agua', quantity: 2 }
  const { rerender } = render(<Ticket lineas={[taco]} />)
  for (const lineas of [
    [taco, agua],
    [{ ...taco, quantity: 2 }, agua],
    [taco, { ...agua, quantity: 1 }],
    [taco],
  ]) {
    rerender(<Ticket lineas={lineas} />)
  }
  expect(vistas).toEqual(['agua', 'taco'])
})
