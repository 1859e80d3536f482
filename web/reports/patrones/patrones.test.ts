/*
 * Pins down two things with fixed dates of 2026: how a single day is classed, and which sentences
 * come out of a run of sales once the days are completed with weather. The second test feeds the
 * result of completarDias straight into patronesVenta, so a change in either can break it.
 */
import { expect, test } from 'vitest'
import { clasificarDia } from '@/reports/patrones/clasificarDia.ts'
import { completarDias } from '@/reports/patrones/completarDias.ts'
import { patronesVenta } from '../../../supabase/functions/_comun/patronesVenta.ts'

// toMatchObject compares just the keys given, so a row names what matters for its date and leaves
// the rest open.
test.each([
  ['2026-05-31', { pay: true, flaca: false, wknd: true }],
  ['2026-05-30', { pay: true }],
  ['2026-05-29', { pay: false, flaca: false, wknd: false }],
  ['2026-06-01', { pay: true }],
  ['2026-02-26', { pay: false, flaca: true }],
  ['2026-02-27', { pay: true, flaca: false }],
  ['2026-05-25', { flaca: true }],
  ['2026-09-16', { pay: true, flaca: false, hol: 'Independencia' }],
  ['2026-09-14', { flaca: true, hol: null }],
])('what the %s means for people’s purses', (fecha, es) => {
  expect(clasificarDia(fecha)).toMatchObject(es)
})

const vende = (d: string, v: number) => ({ d, v, n: 1, promo: false })

test('groups of days are compared where there are at least two of each', () => {
  // Thursdays to Tuesdays of May: two normal days, then weekends, lean days and paydays.
  const dias = completarDias(
    [
      vende('2026-05-07', 100),
      vende('2026-05-08', 100),
      vende('2026-05-09', 300),
      vende('2026-05-10', 100),
      vende('2026-05-12', 80),
      vende('2026-05-15', 120),
      vende('2026-05-16', 140),
    ],
    new Map([
      ['2026-05-07', { lluvia: 0.9, maxima: 30 }],
      ['2026-05-08', { lluvia: null, maxima: null }],
      ['2026-05-09', { lluvia: 1, maxima: 20 }],
      ['2026-05-10', { lluvia: 12, maxima: 20 }],
    ]),
  )
  // A null rain reading becomes 0 and so counts as dry, while a null temperature stays null.
  expect(dias[1]).toMatchObject({ rain: 0, tmax: null })
  expect(dias[4]).not.toHaveProperty('rain')
  // Paydays average (120 + 140) / 2 = 130 against 100 on normal days, hence +30%. Rain of 1 is
  // already wet and 0.9 still dry: (300 + 100) / 2 = 200 against 100 gives +100%.
  expect(patronesVenta(dias).map(({ text }) => text)).toEqual([
    'En días de quincena vendes: +30% vs días normales.',
    'Fin de semana: +80% vs entre semana.',
    'En quincena flaca: -10% vs días normales.',
    'Días de lluvia: +100% vs días secos.',
  ])
  expect(patronesVenta(dias.slice(0, 1))).toEqual([])
})
