// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test } from 'vitest'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

afterEach(cleanup)

/**
 * The lower dialog stays open throughout and the second is nested in it, so two panels compete for
 * the focus.
 */
function Encima() {
  const [abierto, setAbierto] = useState(false)
  return (
    <Dialogo abierto onCambio={() => {}} titulo="Cobrar">
      <button type="button" onClick={() => setAbierto(true)}>
        Eliminar
      </button>
      <Dialogo abierto={abierto} onCambio={() => {}} titulo="PIN">
        <Entrada autoFocus aria-label="Código" />
      </Dialogo>
    </Dialogo>
  )
}

// The lower panel may pull the focus back while the upper one opens; `enfocarPanel` then has to
// find the field by its `data-autofocus` mark and focus it again.
test('a field that asks for the keyboard gets it over another dialog too', async () => {
  render(<Encima />)
  fireEvent.click(screen.getByRole('button', { name: 'Eliminar' }))
  const campo = await screen.findByRole('textbox', { name: 'Código' })
  expect(document.activeElement).toBe(campo)
})
