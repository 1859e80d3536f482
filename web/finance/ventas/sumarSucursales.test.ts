import { expect, test } from 'vitest'
import { sumarSucursales } from '@/finance/ventas/sumarSucursales.ts'

test('days of several branches become one each', () => {
  const dia = (branch_id: string, fecha: string, venta: number, promo = false) => ({
    branch_id,
    dia: fecha,
    venta,
    promo,
  })
  const dias = [dia('a', '2026-02-14', 0.1), dia('b', '2026-02-14', 0.2, true), dia('b', '2026-02-15', 5)]
  expect(sumarSucursales(dias, 'dia')).toEqual([
    { dia: '2026-02-14', venta: 0.3, promo: true },
    { dia: '2026-02-15', venta: 5, promo: false },
  ])
  // Hours are numbers too, and are not added.
  const horas = ['a', 'b'].map((branch_id) => ({ branch_id, hora: 14, venta: 1 }))
  expect(sumarSucursales(horas, 'hora')).toEqual([{ hora: 14, venta: 2 }])
})
