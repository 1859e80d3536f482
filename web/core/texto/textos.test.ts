/*
 * Checks two text helpers by their whole results: a list joined for reading, with none, one or
 * several items, and a name reduced to plain letters and hyphens.
 */
import { expect, test } from 'vitest'
import { slugTexto } from '@/core/texto/slugTexto.ts'
import { unirConY } from '@/core/texto/unirConY.ts'

test('a list reads as people say it', () => {
  expect([[], ['Roma'], ['Centro', 'Roma', 'Condesa']].map(unirConY)).toEqual([
    '',
    'Roma',
    'Centro, Roma y Condesa',
  ])
})

// The slash and the spaces around it make one hyphen together, and the outer spaces leave none.
test('a name becomes a step of an address', () => {
  expect(slugTexto(' Estado de México / Ñ ')).toBe('estado-de-mexico-n')
})
