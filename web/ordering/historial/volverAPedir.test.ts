/*
 * Checks volverAPedir against a fixed menu, one order line at a time. The first test follows lines
 * that reach the cart, the second those that are counted or dropped.
 */
import { expect, test } from 'vitest'
import { type PlatillosDeHoy, volverAPedir } from '@/ordering/historial/volverAPedir.ts'
import type { RenglonDelCliente } from '@/ordering/seguimiento/PedidoDelCliente.ts'

/**
 * The ramen's own price differs from both its proteins', so a result of 99 can only come from
 * "Res".
 */
const HOY: PlatillosDeHoy = {
  platillos: new Map([
    ['ramen', { name: 'Ramen', image_url: 'ramen.webp', price: 80 }],
    ['te', { name: 'Té', image_url: null, price: 55 }],
  ]),
  proteinas: new Map([
    [
      'ramen',
      [
        { id: 'p', name: 'Pollo', price: 89.5 },
        { id: 'r', name: 'Res', price: 99 },
      ],
    ],
  ]),
  armados: new Set(['combo']),
}

/**
 * The old unit price of 50 matches nothing on today's menu: were it used, the expected prices
 * would not fit.
 */
function repetir(product_id: string | null, product_name: string, mas: Partial<RenglonDelCliente> = {}) {
  const renglon = {
    product_id,
    product_name,
    quantity: 2,
    unit_price: 50,
    subtotal: 100,
    notes: null,
    ...mas,
  }
  return volverAPedir({ order_items: [renglon] }, HOY)
}

test('a dish comes back with its protein at the price of today', () => {
  expect(repetir('ramen', 'Ramen (Res)', { notes: 'Sin sal' })).toEqual({
    agregados: [
      {
        product: { id: 'ramen', name: 'Ramen', price: 99, image_url: 'ramen.webp' },
        quantity: 2,
        notes: 'Sin sal',
        protein: { id: 'r', name: 'Res', price: 99 },
      },
    ],
    sinProteina: 0,
    porArmar: 0,
  })
  const te = { product: { id: 'te', name: 'Té', price: 55, image_url: null }, quantity: 2 }
  const enPromocion = (notes: string) => repetir('te', 'Té (GRATIS - Té 2x1)', { notes }).agregados
  // The pattern takes the promotion up to the bar and the bar with its space, so "Promoción: Té
  // 2x1 | Frío" leaves "Frío".
  expect(enPromocion('Promoción: Té 2x1')).toEqual([{ ...te, notes: '' }])
  expect(enPromocion('Promoción: Té 2x1 | Frío')).toEqual([{ ...te, notes: 'Frío' }])
})

test('what has to be chosen anew is counted, and what is no dish any more is left out', () => {
  expect(repetir('ramen', 'Ramen (Cerdo)')).toEqual({ agregados: [], sinProteina: 1, porArmar: 0 })
  // "combo" is counted before its proteins are looked at, so "(Res)" plays no part.
  expect(repetir('combo', 'Combo (Res)')).toEqual({ agregados: [], sinProteina: 0, porArmar: 1 })
  expect(repetir(null, 'Ramen (Res)')).toEqual({ agregados: [], sinProteina: 0, porArmar: 0 })
})
