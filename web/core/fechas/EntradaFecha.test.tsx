// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test } from 'vitest'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'

afterEach(cleanup)

function Campo({ pasada = false, conHora = false }) {
  const [fecha, setFecha] = useState('2026-12-31')
  return (
    <>
      <EntradaFecha
        aria-label="Fecha"
        valor={fecha}
        onCambio={setFecha}
        {...(pasada && { pasada, max: '2027-01-02' })}
        conHora={conHora}
      />
      <output>{fecha}</output>
    </>
  )
}

test.each([
  ['a year of two digits is one of this century', {}, ['0002-03-05', '0027-03-05'], '2027-03-05'],
  ['a time too', { conHora: true }, ['0027-03-05T08:30'], '2027-03-05T08:30'],
  ['a birthday lies behind us', { pasada: true }, ['0085-03-05'], '1985-03-05'],
  ['half a year is none', {}, ['0202-03-05'], '2026-12-31'],
])('%s', (_, propiedades, escritas, guardada) => {
  render(<Campo {...propiedades} />)
  const campo = screen.getByLabelText('Fecha')
  for (const value of escritas) fireEvent.change(campo, { target: { value } })
  expect(screen.getByRole('status').textContent).toBe('2026-12-31')
  // It sends the form before the field has lost the focus.
  fireEvent.keyDown(campo, { key: 'Enter' })
  expect(screen.getByRole('status').textContent).toBe(guardada)
})
