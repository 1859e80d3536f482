// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ConjuntoCampos } from '@/ui/ConjuntoCampos.tsx'

test('whoever sent a form from one of its fields has that field again, unless he went on', () => {
  // Both states draw the same tree, so a rerender keeps the very input that `nombre` points to.
  const formulario = (enviando: boolean) => (
    <>
      <ConjuntoCampos disabled={enviando}>
        <input aria-label="Nombre" />
      </ConjuntoCampos>
      <button type="button">Saltar</button>
    </>
  )
  const { rerender } = render(formulario(false))
  const nombre = screen.getByLabelText('Nombre')
  // One round of sending: focus in the field, fields disabled, something happens meanwhile, fields
  // enabled. After the blur the focus lies on the body, the case in which it is given back.
  const enviar = (entretanto: () => void) => {
    act(() => nombre.focus())
    rerender(formulario(true))
    act(entretanto)
    rerender(formulario(false))
  }
  // As a browser does with what is disabled.
  enviar(() => nombre.blur())
  expect(document.activeElement).toBe(nombre)
  const saltar = screen.getByText('Saltar')
  enviar(() => saltar.focus())
  expect(document.activeElement).toBe(saltar)
})
