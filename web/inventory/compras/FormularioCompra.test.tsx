// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { FormularioCompra } from '@/inventory/compras/FormularioCompra.tsx'

afterEach(() => {
  cleanup()
  // Without this, the fake clock would carry over into later tests.
  vi.useRealTimers()
})

test('a purchase is of the day on which it is written down, however long the form stood open', () => {
  vi.useFakeTimers({ now: new Date('2027-01-01T18:00:00Z') })
  const bodega = {
    id: 'b',
    insumos: [],
    proveedores: [],
    existencias: [],
    compras: [],
    traspasos: [],
    movimientos: [],
  }
  render(<FormularioCompra bodega={bodega} releer={() => {}} onRegistrada={() => {}} />)
  const escrita = (campo: string) => screen.getByLabelText<HTMLInputElement>(campo)
  expect(escrita('Fecha').value).toBe('2027-01-01')

  // Moving the clock draws nothing by itself; the change in another field makes the form render
  // again with the new day.
  vi.setSystemTime(new Date('2027-01-04T18:00:00Z'))
  fireEvent.change(escrita('Factura / nota'), { target: { value: 'A-1' } })
  expect(escrita('Fecha').value).toBe('2027-01-04')

  // A date cleared by hand stays empty and does not fall back to today.
  fireEvent.change(escrita('Fecha'), { target: { value: '' } })
  expect(escrita('Fecha').value).toBe('')
})
