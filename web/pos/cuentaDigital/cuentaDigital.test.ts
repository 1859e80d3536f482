/*
 * Checks how orders add up to a bill, how far a discount can go and how a waiter's name is
 * shortened.
 */
import { expect, test } from 'vitest'
import { resumirCuenta } from '@/pos/cuentaDigital/cuentaDigital.ts'
import { nombreCortoMesero } from '@/pos/cuentaDigital/nombreCortoMesero.ts'

const taco = {
  product_id: 't',
  product_name: 'Taco ',
  unit_price: 50,
  subtotal: 100,
  quantity: 2,
  notes: 'sin cebolla',
}

test('rounds of the same dish read as one line, another note as another', () => {
  // The cancelled round drops out and the row with quantity 0 adds nothing. What remains is the
  // taco with its note twice, 2 + 2 for 200, and once without it, 2 for 100.
  const cuenta = resumirCuenta([
    {
      status: 'pendiente',
      created_at: '2',
      waiter_id: 'beto',
      order_items: [taco, { ...taco, notes: null }],
    },
    { status: 'preparado', created_at: '1', order_items: [taco, { ...taco, quantity: 0 }] },
    { status: 'cancelado', created_at: '0', waiter_id: 'ana', order_items: [taco] },
  ])
  expect(cuenta.lineas.map(({ cantidad, notas, total }) => [cantidad, notas, total])).toEqual([
    [4, 'sin cebolla', 200],
    [2, null, 100],
  ])
  // The round dated '1' comes first but names no waiter, so 'beto' is taken from the next one.
  expect(cuenta).toMatchObject({ subtotal: 300, total: 300, meseroId: 'beto' })
  // On 300 these are 10, 15 and 20 percent.
  expect(cuenta.propinas.map(({ monto }) => monto)).toEqual([30, 45, 60])
})

test('a discount never exceeds the bill', () => {
  const pedido = {
    status: 'pendiente',
    discount_amount: 500,
    discount_reason: 'Cortesía',
    order_items: [taco],
  }
  // The 500 is cut to the subtotal of 100, which leaves 0 and not -400.
  expect(resumirCuenta([pedido])).toMatchObject({ descuento: 100, motivoDescuento: 'Cortesía', total: 0 })
})

test('guests read no more of a waiter than a first name and an initial', () => {
  expect([' ana  ríos paz ', 'Beto', ' ', null].map(nombreCortoMesero)).toEqual([
    'ana R.',
    'Beto',
    null,
    null,
  ])
})
