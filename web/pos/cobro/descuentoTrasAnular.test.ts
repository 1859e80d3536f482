/*
 * Feeds an order and its total after a void to the function, and compares both the whole reduction
 * and the loyalty balance within it.
 */
import { expect, test } from 'vitest'
import { descuentoTrasAnular } from '@/pos/cobro/descuentoTrasAnular.ts'

const pedido = (total: number, discount_amount: number, club_usado = 0, delivery_fee = 0) => ({
  total,
  discount_amount,
  club_usado,
  delivery_fee,
})

// Balance row: 160 less 120 is a discount of 40, halved to 20; balance covers the remaining 80.
test.each([
  ['20 % stay 20 %', pedido(3950, 790), 790, 158, 0],
  ['a larger share that was allowed stays as large', pedido(540, 400), 340, 251.85, 0],
  ['a small discount stays whole up to 20 %', pedido(1000, 30), 200, 30, 0],
  ['a courtesy stays one, and delivery is no dish', pedido(335, 300, 0, 35), 135, 100, 0],
  ['balance pays what the discount leaves of the rest', pedido(200, 160, 120), 100, 100, 80],
  ['nothing is left of free dishes', pedido(0, 0), 0, 0, 0],
])('%s', (_, antes, total, discount_amount, club_usado) => {
  expect(descuentoTrasAnular(antes, total)).toEqual({ discount_amount, club_usado })
})
