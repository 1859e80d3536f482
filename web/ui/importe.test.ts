import { expect, test } from 'vitest'
import { leerImporte, limpiarImporte } from '@/ui/importe.ts'

test.each([
  ['', '', 0],
  ['007', '7', 7],
  ['12.', '12.', 12],
  ['.5', '0.5', 0.5],
  ['12.345', '12.34', 12.34],
  ['1.2.3', '1.23', 1.23],
  ['$1,234.50 MXN', '1234.50', 1234.5],
  ['-80', '80', 80],
])('%j typed stands as %j and counts %d', (texto, limpio, importe) => {
  expect(limpiarImporte(texto)).toBe(limpio)
  expect(leerImporte(texto)).toBe(importe)
})
