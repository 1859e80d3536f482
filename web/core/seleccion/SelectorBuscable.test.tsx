// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { SelectorBuscable } from '@/core/seleccion/SelectorBuscable.tsx'

afterEach(cleanup)

test.each([
  ['tor', 'tortilla'],
  ['MAIZ', 'tortilla'],
  ['pasto', 'carne'],
  ['astor', 'carne'],
])('"%s" and Enter choose %s', (escrito, esperada) => {
  const elegir = vi.fn()
  render(
    <SelectorBuscable
      valor={undefined}
      onCambio={elegir}
      placeholder="Ingrediente"
      opciones={[
        { valor: 'carne', etiqueta: 'Carne al pastor (g)' },
        { valor: 'tortilla', etiqueta: 'Tortilla de maíz (pza)' },
      ]}
    />,
  )
  fireEvent.click(screen.getByRole('button', { name: 'Ingrediente' }))
  const busqueda = screen.getByLabelText('Buscar')
  fireEvent.change(busqueda, { target: { value: escrito } })
  fireEvent.keyDown(busqueda, { key: 'Enter' })
  expect(elegir.mock.calls).toEqual([[esperada]])
})
