import { expect, test } from 'vitest'
import { formatearTelefono } from '@/core/texto/telefono.ts'

test.each([
  ['+52 1 55 1234 5678', '551 234 56 78'],
  ['12345', '12345'],
  [null, ''],
])('%j reads %j', (valor, texto) => {
  expect(formatearTelefono(valor)).toBe(texto)
})
