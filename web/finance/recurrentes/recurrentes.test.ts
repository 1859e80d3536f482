import { expect, test } from 'vitest'
import { comisionTerminal, totalMensual } from '@/finance/recurrentes/recurrentes.ts'

test('a month counts active lines by how often they are paid, and the terminal’s commission with its tax', () => {
  const lineas = [
    { monto: 1000, frecuencia: 'weekly', activo: true },
    { monto: 250, frecuencia: 'monthly', activo: true },
    { monto: 9999, frecuencia: 'monthly', activo: false },
  ]
  expect(totalMensual(lineas)).toBeCloseTo(4583.33, 2)
  expect(comisionTerminal(10_000, 0.16)).toBeCloseTo(406, 6)
  expect(comisionTerminal(10_000, 0)).toBeCloseTo(350, 6)
})
