/*
 * Checks how typed amounts are cleaned, read, accepted and written under several locales, with and
 * without cents. The format is state of the module that all these functions share, so a test sets
 * it before it calls them, or relies on the Mexican one. Cleaning is tested on whole texts and key
 * by key, because a field cleans its own earlier result again.
 */
import { afterEach, expect, test } from 'vitest'
import {
  escribirImporte,
  esImporte,
  fijarFormatoDeImportes,
  leerImporte,
  limpiarImporte,
  simboloDeImportes,
} from '@/ui/importe.ts'

// Puts the shared format back, so that no test inherits the locale of the one before.
afterEach(() => fijarFormatoDeImportes('es-MX', 'MXN', 2))

// Further decimals are cut, not rounded: "12.345" gives 12.34. "1.250,50" ends in the other mark
// and two digits, so that comma is taken as the decimal one even in Mexico.
test.each([
  ['es-MX', '', '', 0],
  ['es-MX', '007', '7', 7],
  ['es-MX', '12.', '12.', 12],
  ['es-MX', '.5', '0.5', 0.5],
  ['es-MX', '12.345', '12.34', 12.34],
  ['es-MX', '1.2.3', '1.23', 1.23],
  ['es-MX', '$1,234.50 MXN', '1234.50', 1234.5],
  ['es-MX', '1,234', '1,234', 1234],
  ['es-MX', '1,50', '1,50', 1.5],
  ['es-MX', '1.250,50', '1250.50', 1250.5],
  ['es-ES', '250,50', '250,50', 250.5],
  ['es-ES', '1,50 €', '1,50', 1.5],
  ['es-ES', '150.000', '150.000', 150_000],
  ['es-ES', '12.500,5', '12500,5', 12_500.5],
  ['es-ES', '250.50', '250.50', 250.5],
  ['es-ES', '1,250.50', '1250,50', 1250.5],
  ['es-CO', '1.250.000', '1.250.000', 1_250_000],
  // Nobody pays with cents there: after either mark, three digits are thousands.
  ['es-CO', '12,000', '12,000', 12_000],
  ['es-CO', '$12.500,00', '12.500,00', 12_500],
  ['es-MX', '-80', '-80', -80],
])('in %s %j typed stands as %j and counts %d', (locale, texto, limpio, importe) => {
  fijarFormatoDeImportes(locale, 'MXN', locale === 'es-CO' ? 0 : 2)
  expect(limpiarImporte(texto)).toBe(limpio)
  expect(leerImporte(texto)).toBe(importe)
})

test('typed key by key, an amount comes to the same', () => {
  // Each key is added to what cleaning left of the previous ones: the second point of "12..50"
  // vanishes at once, and "50" still follows the first.
  const teclear = (texto: string) => [...texto].reduce((campo, tecla) => limpiarImporte(campo + tecla), '')
  expect(['1,234.50', '12,5', '12..50'].map((texto) => leerImporte(teclear(texto)))).toEqual([
    1234.5, 12.5, 12.5,
  ])
  fijarFormatoDeImportes('es-ES', 'EUR', 2)
  expect(['1.234,50', '12.5', '150.000'].map((texto) => leerImporte(teclear(texto)))).toEqual([
    1234.5, 12.5, 150_000,
  ])
})

test('what has a minus sign, or no digit, is no amount', () => {
  expect(['-5', '−5', '-', '', ',', '0', '1,50'].map((texto) => esImporte(texto))).toEqual([
    false,
    false,
    false,
    false,
    false,
    true,
    true,
  ])
})

test('where no cents go round, none are taken or written', () => {
  fijarFormatoDeImportes('es-CL', 'CLP', 0)
  // "12.5" reads as 12.5, no whole number, and is refused; "8.990" ends in three digits and reads
  // as 8990.
  expect(['12.5', '8.990', '12,000'].map((texto) => esImporte(texto))).toEqual([false, true, true])
  expect(['-12.5', '-8.990', '-'].map((texto) => esImporte(texto, { conSigno: true }))).toEqual([
    false,
    true,
    false,
  ])
  // Bills have them all the same.
  expect(['12.345,67', '33,33', '-5'].map((texto) => esImporte(texto, { deLibros: true }))).toEqual([
    true,
    true,
    false,
  ])
  expect([leerImporte('12.345,67'), escribirImporte(12_345.67)]).toEqual([12_345.67, '12345,67'])
  // Only a final ".00" is dropped, so "12500.00" becomes "12500".
  expect([escribirImporte((12_500).toFixed(2)), escribirImporte(990)]).toEqual(['12500', '990'])
})

test('a field begins as the restaurant writes amounts', () => {
  expect([escribirImporte(89.5), simboloDeImportes()]).toEqual(['89.5', '$'])
  fijarFormatoDeImportes('es-ES', 'EUR', 2)
  expect([escribirImporte((12.5).toFixed(2)), simboloDeImportes()]).toEqual(['12,50', '€'])
  expect(leerImporte(escribirImporte(1234.5))).toBe(1234.5)
})
