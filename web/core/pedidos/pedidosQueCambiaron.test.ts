import { expect, test } from 'vitest'
import { type Noticia, pedidosQueCambiaron } from '@/core/pedidos/pedidosQueCambiaron.ts'

const abiertos = [
  { id: 'mesa', order_items: [{ id: 'taco', batch_id: 'ronda' }] },
  { id: 'llevar', order_items: [{ id: 'torta', batch_id: null }] },
]
const llega = (tabla: string, fila: object): Noticia => ({
  tabla,
  cambio: { eventType: 'INSERT', new: fila, old: {} },
})
const seVa = (tabla: string, old: object): Noticia => ({
  tabla,
  cambio: { eventType: 'DELETE', new: {}, old },
})

test.each([
  ['another order', [llega('orders', { id: 'nuevo' })], ['nuevo']],
  ['a line of a new round', [llega('order_items', { id: 'agua', order_id: 'mesa' })], ['mesa']],
  ['a voided line', [seVa('order_items', { id: 'torta' })], ['llevar']],
  ['a dish crossed off', [llega('kitchen_crossed_items', { order_item_id: 'taco' })], ['mesa']],
  ['one that is put back', [seVa('kitchen_crossed_items', { order_item_id: 'torta' })], ['llevar']],
  ['a dish of another branch', [seVa('kitchen_crossed_items', { order_item_id: 'ajeno' })], []],
  ['a finished round', [llega('kitchen_completed_batches', { batch_id: 'ronda' })], ['mesa']],
  [
    'one without lines of its own',
    [llega('kitchen_completed_batches', { batch_id: 'legacy-llevar' })],
    ['llevar'],
  ],
  ['a delivery', [llega('delivery_assignments', { id: 'x', order_id: 'llevar' })], ['llevar']],
  [
    'an opened round, of which only its number is known',
    [seVa('kitchen_completed_batches', { id: 'x' })],
    null,
  ],
  ['something known and something unknown', [llega('orders', { id: 'a' }), seVa('orders', {})], null],
])('%s', (_caso, noticias, ids) => {
  expect(pedidosQueCambiaron(noticias, abiertos)).toEqual(ids && new Set(ids))
})
