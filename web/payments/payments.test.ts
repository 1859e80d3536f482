/*
 * Pins down the sums for the delivery fee and for the money collected at the door.
 */
import { expect, test } from 'vitest'
import { montoACobrar } from '@/payments/montoACobrar.ts'
import { totalConEnvio } from '@/payments/totalConEnvio.ts'

test('the delivery fee is added only where the total lacks it', () => {
  const pedido = (productos: number) => ({
    total: 250,
    delivery_fee: 40,
    order_items: [{ subtotal: productos }],
  })
  // Products of 250 equal the total, so 40 is added; 210 + 40 already makes 250.
  expect(totalConEnvio(pedido(250))).toBe(290)
  expect(totalConEnvio(pedido(210))).toBe(250)
  expect(montoACobrar({ total: 100, discount_amount: 120 })).toEqual({ pagado: false, monto: 0 })
})
