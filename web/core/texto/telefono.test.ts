/*
 * Pins down how typed phone numbers are shown, dialled, compared and turned into chat numbers,
 * country by country. Where no country is passed, the functions take it from the current company,
 * which is shared state: some tests set it first, and a hook clears it after each one.
 */
import { afterEach, expect, test } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { numeroDeChat } from '@/core/empresa/numeroDeChat.ts'
import { numeroInternacional } from '@/core/texto/numeroInternacional.ts'
import { enlaceDeLlamada, esTelefono, formatearTelefono, telefonoDiezDigitos } from '@/core/texto/telefono.ts'

// Left set, a country would leak into the next test, and those that set none expect the Mexican
// rules.
afterEach(() => fijarEmpresaActual(null))

// `+52 1 55 1234 5678` loses its 52, keeping the last ten digits drops the 1, and 5512345678 is
// grouped 3-3-2-2. `12345` fits no group and comes back as typed.
test.each([
  ['+52 1 55 1234 5678', '551 234 56 78'],
  ['12345', '12345'],
  [null, ''],
])('%j reads %j', (valor, texto) => {
  expect(formatearTelefono(valor)).toBe(texto)
})

// A letter or sign ends the number only once seven digits stand before it, so `Tel.` in front cuts
// nothing, while the 3 of `ext. 3` is not dialled.
test.each([
  '55 1234 5678 ext. 3',
  '(55) 1234-5678 #12',
  'Tel. 55 1234 5678 / 55 8765 4321',
  '55 1234 5678, 55 8765 4321',
])('%s is read as it was written, and its first number is called and written to', (escrito) => {
  expect(formatearTelefono(escrito)).toBe(escrito)
  expect(enlaceDeLlamada(escrito)).toBe('tel:5512345678')
  expect(numeroInternacional(escrito, 'MX')).toBe('525512345678')
})

// Only three digits stand before the slash, too few to end a number, so all eleven are dialled.
// The second number has 13 digits, more than the Argentine groups take, and is shown as typed.
test('a sign behind the area ends no number', () => {
  fijarEmpresaActual({ country: 'AR' } as Empresa)
  expect(enlaceDeLlamada('011/4555-1234')).toBe('tel:01145551234')
  expect(formatearTelefono('011 15 4555-1234')).toBe('011 15 4555-1234')
})

// The country is passed, so no company is needed. A number of the national length gets the
// country's prefix; any other must have 11 to 15 digits as it stands. `551 234 5678` has one digit
// too many for CL and is not cut, so it stays at ten and gives null.
test.each([
  ['55 1234 5678', 'MX', '525512345678'],
  ['(52) 55-1234-5678', 'MX', '525512345678'],
  ['300 123 4567', 'CO', '573001234567'],
  ['+57 300 123 4567', 'CO', '573001234567'],
  ['+1 (415) 555-0100', 'MX', '14155550100'],
  ['+56 9 1234 5678', 'CL', '56912345678'],
  ['912 345 678', 'CL', '56912345678'],
  ['099 123 4567', 'EC', '593991234567'],
  ['11 2345 6789', 'AR', '5491123456789'],
  ['551 234 5678', 'CL', null],
  // Whole with its country's code, though only ten digits long.
  ['+45 1234 5678', 'MX', null],
  ['0045 1234 5678', 'MX', null],
  ['0034 612 345 678', 'ES', '34612345678'],
  ['01 55 1234 5678', 'MX', '525512345678'],
  ['551234567', 'MX', null],
  ['1234567890123456', 'MX', null],
])('%s in %s is %s to the world', (telefono, pais, numero) => {
  expect(numeroInternacional(telefono, pais)).toBe(numero)
})

// The number searched for and the number shown may differ: `099 123 4567` is searched without its
// 0 but shown with it. `+54 2901 15 23 4567` loses the 15 behind the area and then the 54, which
// leaves 2901234567.
test.each([
  ['CL', '+56 9 8765 4321', '987654321', '9 8765 4321', '56987654321'],
  ['CL', '9 8765 4321', '987654321', '9 8765 4321', '56987654321'],
  ['EC', '099 123 4567', '991234567', '099 123 4567', '593991234567'],
  ['CR', '8765-4321', '87654321', '8765 4321', '50687654321'],
  ['MX', '55 1234 5678', '5512345678', '551 234 56 78', '525512345678'],
  ['AR', '+54 9 11 2345 6789', '1123456789', '11 2345 6789', '5491123456789'],
  ['AR', '+54 2901 15 23 4567', '2901234567', '290 123 4567', '5492901234567'],
  // A guest from Paris is not the customer in Madrid whose number ends alike.
  ['ES', '+33 6 12 34 56 78', '+33612345678', '+33 6 12 34 56 78', '33612345678'],
  ['MX', '001 415 555 0100', '+14155550100', '001 415 555 0100', '14155550100'],
])('a restaurant in %s finds, shows and links %s', (country, escrito, buscado, mostrado, chat) => {
  fijarEmpresaActual({ country } as Empresa)
  expect(telefonoDiezDigitos(escrito)).toBe(buscado)
  expect(formatearTelefono(escrito)).toBe(mostrado)
  expect(numeroDeChat(escrito)).toBe(chat)
})

// In the first list, what precedes the national digits is known: the country's code, or a 0 where
// one is dialled, as in `045` for MX. In the second it is unknown or digits are missing, so the
// length stays wrong: `06 12 34 56 78` keeps ten digits where ES has nine.
test.each([
  [
    'ES',
    ['34 612 345 678', '0034 612 345 678'],
    ['33 612 345 678', '06 12 34 56 78', '612 345 678 9', '+34 612 345 6'],
  ],
  ['MX', ['52 1 55 1234 5678', '045 55 1234 5678'], ['1 415 555 0100', '55 1234 5678 9']],
  ['EC', ['0991234567', '593 99 123 4567'], ['33 991 234 567']],
  ['AR', ['0351 15 234 5678', '11 15 2345 6789'], ['15 2345 6789', '351 15 234 567']],
])('in %s %j are cut to a number, and %j to nobody’s', (country, propios, ajenos) => {
  // Needed by both calls: `esTelefono` has no parameter for the country and takes the length from
  // the company.
  fijarEmpresaActual({ country } as Empresa)
  expect(propios.map((escrito) => esTelefono(telefonoDiezDigitos(escrito)))).toEqual(propios.map(() => true))
  expect(ajenos.map((escrito) => esTelefono(telefonoDiezDigitos(escrito)))).toEqual(ajenos.map(() => false))
})
