/*
 * Checks whether a promotion is offered on a given weekday, at a given time and on a given
 * channel.
 */
import { expect, test } from 'vitest'
import type { Fila } from '@/core/backend/Fila.ts'
import { promocionVigente } from '@/pos/promocion/promocionVigente.ts'

/**
 * On for Fridays from one to seven, dine-in alone. The cast allows leaving out the remaining
 * columns.
 */
const promocion = {
  valid_dine_in: true,
  valid_pickup: false,
  valid_delivery: false,
  valid_days: ['viernes'],
  valid_from_time: '13:00:00',
  valid_until_time: '19:00:00',
} as Fila<'promotions'>

// The closing second still counts, the one after it does not. The last two rows fail by the day
// alone and by the channel alone.
test.each([
  ['viernes', '19:00:00', 'dine_in', true],
  ['viernes', '19:00:01', 'dine_in', false],
  ['sabado', '18:00:00', 'dine_in', false],
  ['viernes', '18:00:00', 'pickup', false],
] as const)('on %s at %s for %s: %s', (dia, hora, canal, vale) => {
  expect(promocionVigente(promocion, canal, { dia, hora })).toBe(vale)
})

test('no named days means every day, and a time without its other end none', () => {
  const siempre = { ...promocion, valid_days: [], valid_until_time: null }
  expect(promocionVigente(siempre, 'dine_in', { dia: 'lunes', hora: '03:00:00' })).toBe(true)
})
