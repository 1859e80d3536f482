/*
 * Checks how a restaurant's name becomes a proposed address, and how a typed address is judged.
 */
import { expect, test } from 'vitest'
import { SUBDOMINIOS_RESERVADOS, slugSubdominio, validarSubdominio } from '@/core/dominio/subdominio.ts'

// 39 letters and a hyphen fill the 40 places, and the cut leaves that hyphen last, so it is
// dropped too.
test.each([
  ['Tacos El Güero', 'tacos-el-guero'],
  ['Café & Bar — Ñandú', 'cafe-bar-nandu'],
  ['  --Pizzería 24/7!!', 'pizzeria-24-7'],
  [`${'a'.repeat(39)} bcdefghij`, 'a'.repeat(39)],
  ['Kapıcı & Smørrebrød Sacré-Cœur', 'kapici-smorrebrod-sacre-coeur'],
  [null, ''],
])('a restaurant called %j is offered the address %j', (nombre, slug) => {
  expect(slugSubdominio(nombre)).toBe(slug)
})

// Form is judged first: "_caddy" is on the reserved list, yet counts as invalid.
test.each([
  ['ab', 'invalid'],
  ['a'.repeat(41), 'invalid'],
  ['-taqueria', 'invalid'],
  ['taqueria-', 'invalid'],
  ['mi--taqueria', 'invalid'],
  ['_caddy', 'invalid'],
  ['m', 'invalid'],
  ['Caja', 'reserved'],
  ['tavrix', 'reserved'],
  ['Mi-Taqueria ', null],
  ['a'.repeat(40), null],
])('the address %j is judged %j', (candidato, veredicto) => {
  expect(validarSubdominio(candidato)).toBe(veredicto)
})

test('the list of reserved names is complete', () => {
  expect(SUBDOMINIOS_RESERVADOS.size).toBe(95)
})
