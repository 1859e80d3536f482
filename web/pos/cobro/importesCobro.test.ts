/*
 * Follows a charge from what is owed, through splitting and change, to what is booked after a
 * refusal. Typed parts go through repartirPago first, and its result is what pagoCompleto and
 * cambioPorDar judge. The functions keep no state, so each row stands alone.
 */
import { expect, test } from 'vitest'
import { montoDescuento, requiereMotivo } from '@/pos/cobro/calcularDescuento.ts'
import { sinLoDevuelto } from '@/pos/cobro/cobroAnterior.ts'
import {
  cambioPorDar,
  importesCobro,
  pagoCompleto,
  repartirPago,
  restoDeParte,
} from '@/pos/cobro/importesCobro.ts'

const cuenta = { totalAmount: 500, deliveryFeeTotal: 0, clubPrevio: 0, paidOnline: false, promoDiscount: 0 }
const descuento = (type: 'percentage' | 'fixed' | 'courtesy', value: number) => ({ type, value, reason: '' })

// Rows match only the fields they name. In the courtesy row 20 of balance is already spent, so the
// discount stops at 480 and 500 - 480 - 20 leaves 0. Once paid on the site, the chosen discount,
// new balance and tip are all ignored: 500 - 30 - 20 = 450.
test.each([
  ['10 % and a tip', cuenta, descuento('percentage', 10), 0, 67.5, { descuento: 50, total: 517.5 }],
  ['more than there is', cuenta, descuento('fixed', 600), 0, 0, { descuento: 500, total: 0 }],
  [
    'a courtesy after balance was used on the site',
    { ...cuenta, clubPrevio: 20 },
    descuento('courtesy', 100),
    0,
    0,
    { descuento: 480, total: 0 },
  ],
  [
    'a delivery given away',
    { ...cuenta, totalAmount: 340, deliveryFeeTotal: 40 },
    descuento('courtesy', 100),
    0,
    0,
    { descuento: 340, topeClub: 0, total: 0 },
  ],
  ['loyalty balance', { ...cuenta, clubPrevio: 20 }, null, 100, 0, { topeClub: 480, club: 120, total: 380 }],
  [
    'paid on the site',
    { ...cuenta, paidOnline: true, promoDiscount: 30, clubPrevio: 20 },
    descuento('fixed', 9),
    50,
    10,
    { descuento: 30, club: 20, propina: 0, total: 450 },
  ],
])('%s', (_, cuentaAbierta, elegido, club, propina, importes) => {
  expect(importesCobro(cuentaAbierta, elegido, club, propina)).toMatchObject(importes)
})

/**
 * The id is the position in the list, so id 1 below means the second part.
 */
const partes = (...montos: [metodo: 'efectivo' | 'tarjeta', monto: string][]) =>
  montos.map(([metodo, monto], id) => ({ id, metodo, monto }))

// Received cash of 0 means none was typed and is accepted as exact; 250 is refused because the
// cash part is 300. The -5 row shows that positive parts adding up to 500 are not enough.
test.each([
  ['a cent too much', partes(['efectivo', '300'], ['tarjeta', '200.01']), 0, true],
  ['two cents too much', partes(['efectivo', '300'], ['tarjeta', '200.02']), 0, false],
  ['a part below zero', partes(['efectivo', '300'], ['tarjeta', '200'], ['tarjeta', '-5']), 0, false],
  ['one method twice', partes(['efectivo', '250'], ['efectivo', '250']), 0, false],
  ['cash that does not cover its part', partes(['efectivo', '300'], ['tarjeta', '200']), 250, false],
  ['cash with change', partes(['efectivo', '300'], ['tarjeta', '200']), 500, true],
])('a split with %s', (_, escritas, recibido, vale) => {
  expect(pagoCompleto('mixto', 500, 0, repartirPago(escritas, 500), recibido)).toBe(vale)
})

// A negative amount to pay is returned before the method is looked at, hence 30 with no method
// chosen.
test.each([
  ['cash', 'efectivo', 176, 200, 0, 24],
  ['the cash of a split', 'mixto', 500, 0, 500, 200],
  ['a split whose cash was exact', 'mixto', 500, 0, 0, 0],
  ['a card after cash was typed', 'tarjeta', 176, 200, 0, 0],
  ['what was paid too much before', null, -30, 0, 0, 30],
] as const)('change: %s', (_, metodo, porPagar, recibido, enReparto, cambio) => {
  const reparto = repartirPago(partes(['efectivo', '300'], ['tarjeta', '200']), 500)
  expect(cambioPorDar(metodo, porPagar, recibido, reparto, enReparto)).toBe(cambio)
})

test('the rest of a part is what the others leave', () => {
  expect(restoDeParte(partes(['efectivo', '300'], ['tarjeta', '']), 1, 517.5)).toBe(217.5)
  expect(restoDeParte(partes(['efectivo', '600'], ['tarjeta', '']), 1, 517.5)).toBe(0)
})

test('an account that owes nothing needs no cash', () => {
  expect(pagoCompleto('efectivo', 0, 0, repartirPago([], 0), 0)).toBe(true)
  // Even with nothing owed, a method has to be chosen.
  expect(pagoCompleto(null, 0, 0, repartirPago([], 0), 0)).toBe(false)
})

// Exactly 20 % needs no reason. On 59.99 that is 11.998, so rounding to 12 must not tip it over.
test.each([
  ['percentage', 20, 500, false],
  ['percentage', 20, 59.99, false],
  ['percentage', 25, 500, true],
  ['fixed', 100, 500, false],
  ['fixed', 101, 500, true],
  ['courtesy', 100, 0, true],
] as const)('a %s of %d on %d has to be explained: %s', (tipo, valor, base, explicado) => {
  expect(requiereMotivo(tipo, montoDescuento(tipo, valor, base), base)).toBe(explicado)
})

// With 180 paid and 30 owed, 150 goes back: all 100 of the cash, then 50 of the card, leaving 30.
test.each([
  ['all of it where more is owed', 220, 'efectivo 100 tarjeta 80'],
  ['less cash where something was taken off', 150, 'efectivo 70 tarjeta 80'],
  ['less on the card only when the cash is used up', 30, 'tarjeta 30'],
])('what was paid before a refusal is booked later: %s', (_, total, pagos) => {
  // The card comes first here, so the expected order proves that cash is moved to the front.
  const antes = [
    { metodo: 'tarjeta', monto: 80 },
    { metodo: 'efectivo', monto: 100 },
  ] as const
  expect(
    sinLoDevuelto(antes, total)
      .map(({ metodo, monto }) => `${metodo} ${monto}`)
      .join(' '),
  ).toBe(pagos)
})
