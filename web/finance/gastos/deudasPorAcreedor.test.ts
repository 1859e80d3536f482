import { expect, test } from 'vitest'
import { deudasPorAcreedor } from '@/finance/gastos/deudasPorAcreedor.ts'

test('debts are added up by person, however the name was typed', () => {
  const gasto = (amount: number, por_pagar_a: string | null) => ({ amount, por_pagar_a })
  const gastos = [
    gasto(0.1, 'Don Luis'),
    gasto(5, ' '),
    gasto(0.2, 'don luis '),
    gasto(9, null),
    gasto(4, 'Ana'),
  ]
  expect(deudasPorAcreedor(gastos)).toEqual([
    { nombre: 'Ana', total: 4, gastos: 1 },
    { nombre: 'Don Luis', total: 0.3, gastos: 2 },
  ])
})
