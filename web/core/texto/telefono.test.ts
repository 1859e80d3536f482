import { expect, test } from 'vitest'
import { numeroInternacional } from '@/core/texto/numeroInternacional.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'

test.each([
  ['+52 1 55 1234 5678', '551 234 56 78'],
  ['12345', '12345'],
  [null, ''],
])('%j reads %j', (valor, texto) => {
  expect(formatearTelefono(valor)).toBe(texto)
})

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
  ['01 55 1234 5678', 'MX', null],
  ['551234567', 'MX', null],
  ['1234567890123456', 'MX', null],
])('%s in %s is %s to the world', (telefono, pais, numero) => {
  expect(numeroInternacional(telefono, pais)).toBe(numero)
})
