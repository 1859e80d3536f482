// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { FormaDePago } from '@/pos/cobro/FormaDePago.tsx'
import type { Reparto } from '@/pos/cobro/importesCobro.ts'
import { type PagoEscrito, SIN_PAGO } from '@/pos/cobro/PagoEscrito.ts'

test('the second half of a double tap chooses no other way to pay', () => {
  // The callback only records, so pago never changes, the split form is not opened and the empty
  // reparto is not used.
  const elegidos: Partial<PagoEscrito>[] = []
  render(
    <FormaDePago
      pago={SIN_PAGO}
      onCambio={(cambios) => elegidos.push(cambios)}
      total={100}
      reparto={{} as Reparto}
    />,
  )
  // The browser counts quick successive clicks in detail: 1 is the first tap.
  fireEvent.click(screen.getByRole('button', { name: 'Efectivo' }), { detail: 1 })
  // It has come under the finger meanwhile.
  fireEvent.click(screen.getByRole('button', { name: 'Transferencia' }), { detail: 2 })
  // The second tap landed on another button and still must leave no entry.
  expect(elegidos).toEqual([{ metodo: 'efectivo' }])
})
