/*
 * Checks the order of fallbacks: name, then address, then "U", with stray spaces and a missing
 * second word.
 */
import { expect, test } from 'vitest'
import { iniciales } from '@/ui/iniciales.ts'

test('a person is told by two letters of the name, else of the address', () => {
  expect(iniciales(' ana  maría lópez')).toBe('AM')
  expect(iniciales('Óscar', 'caja@demo.test')).toBe('Ó')
  expect(iniciales('', 'caja@demo.test')).toBe('CA')
  expect(iniciales(null)).toBe('U')
})
