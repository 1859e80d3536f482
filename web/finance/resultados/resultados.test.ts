/*
 * Checks the arithmetic and the texts of the results without reading from the backend. Each test
 * builds its periods with `resultados`, overriding just the fields it is about, and passes them to
 * the functions directly. The expected values cover the sum of branches, the days that averages
 * divide by, unpaid costs and the wording for incomplete books.
 */
import { expect, test } from 'vitest'
import { cifrasDeResultados, gananciaEstimada } from '@/finance/resultados/cifrasDeResultados.ts'
import { diasDeOperacion } from '@/finance/resultados/diasDeOperacion.ts'
import { totalDeSucursales } from '@/finance/resultados/leerResultados.ts'
import { lineasDeResultados } from '@/finance/resultados/lineasDeResultados.ts'
import { type ResultadosPeriodo, resultadosGuardados } from '@/finance/resultados/ResultadosPeriodo.ts'
import { sumarResultados } from '@/finance/resultados/sumarResultados.ts'
import { textoDeLoQueFalta, textoDelPeriodo } from '@/finance/resultados/textosDeResultados.ts'

/**
 * A February of 28 days, completed by `resultadosGuardados`; `mas` comes last and so replaces the
 * dates too.
 */
const resultados = (mas: Partial<ResultadosPeriodo> = {}) =>
  resultadosGuardados({ desde: '2026-02-01', hasta: '2026-02-28', dias: 28, ...mas })

test('branches are added up, and their days are not', () => {
  // Shared by both branches, so that 10 against 20 days with expenses is the only difference in
  // these counts.
  const confiabilidad = { dias_con_gastos: 10, dias_con_venta: 28, cortes_con_diferencia: 1 }
  const centro = resultados({
    venta: 0.1,
    primer_gasto: '2026-01-05',
    otros_gastos: { other: 5 },
    fijos_pendientes: [{ nombre: 'Renta', monto: 9 }],
    confiabilidad,
  })
  const playa = resultados({
    venta: 0.2,
    otros_gastos: { marketing: 2, other: 1 },
    confiabilidad: { ...confiabilidad, dias_con_gastos: 20 },
  })
  // The edge cases: nothing gives null, and a single branch comes back as the very same object.
  expect(sumarResultados([])).toBeNull()
  expect(sumarResultados([centro])).toBe(centro)
  // `playa` goes first, so its dates and 28 days stay. 0.1 + 0.2 must come out as exactly 0.3,
  // `other` is 1 + 5, and days with expenses are the larger of 20 and 10, but differing cuts add
  // up to 2.
  expect(sumarResultados([playa, centro])).toEqual({
    ...playa,
    venta: 0.3,
    primer_gasto: '2026-01-05',
    otros_gastos: { marketing: 2, other: 6 },
    fijos_pendientes: [{ nombre: 'Renta', monto: 9 }],
    confiabilidad: { dias_con_gastos: 20, dias_con_venta: 28, cortes_con_diferencia: 2 },
  })
})

test('branches that begin with their first expense are averaged over the days of the first', () => {
  // The newer branch is passed first on purpose: the dates must come from the earliest `desde`,
  // not from the order of the list.
  const nueva = resultados({ desde: '2026-02-24', dias: 5, venta: 10 })
  const vieja = resultados({ desde: '2025-05-05', dias: 300, venta: 600 })
  expect(totalDeSucursales([nueva, vieja])).toMatchObject({ desde: '2025-05-05', dias: 300, venta: 610 })
})

test('a period says what its averages count, and what its books lack', () => {
  const febrero = resultados({ primer_gasto: '2026-02-01' })
  // `deOperacion` below the 28 days of the period adds the note in brackets; `conDesde` false adds
  // the one about the first expense.
  const texto = (deOperacion: number, inicio: string | null, conDesde = true) =>
    textoDelPeriodo(febrero, { deOperacion, inicio, conDesde })
  expect(texto(28, null)).toBe('Del 1 de febrero al 28 de febrero · 28 días')
  expect(texto(8, '2026-02-21')).toContain('(8 de operación: los promedios cuentan desde 21 de febrero)')
  expect(texto(28, null, false)).toContain(' · empieza el primer día con gastos capturados')

  const confiabilidad = { dias_con_gastos: 9, dias_con_venta: 27, cortes_con_diferencia: 0 }
  // Both limits at once: 9 of 27 days is exactly a third, which is enough, and 0.50 of unpaid
  // payroll is too little to mention, although 70 are pending.
  const completo = resultados({ confiabilidad, nomina: 99.5, nomina_proporcional: 100, nomina_pendiente: 70 })
  expect(textoDeLoQueFalta(completo)).toBeNull()
  // Ten are missing from the payroll share, but nothing is pending within this one month, so it
  // counts as paid.
  expect(textoDeLoQueFalta({ ...completo, nomina: 90, nomina_pendiente: 0 })).toBeNull()
  // Now 100 − 90 = 10 is unpaid and 70 still pending, so the text appears even though enough days
  // have expenses.
  expect(textoDeLoQueFalta({ ...completo, nomina: 90 })).toBe(
    'Gastos capturados en 9 de 27 días con venta. La ganancia ya descuenta $10.00 de nómina y gastos fijos de estos días que no tienen pago registrado; con solo lo pagado saldría $0.00. Nómina del mes sin pago registrado: $70.00. Los pagos reales se registran en las pestañas Nóminas y Gastos Fijos.',
  )
})

test.each([
  ['2026-02-01', '2026-02-28', null, 28],
  ['2026-02-01', '2026-02-28', '2026-01-15', 28],
  ['2026-02-01', '2026-02-28', '2026-02-21', 8],
  ['2026-02-01', '2026-02-28', '2026-03-01', 0],
  [null, '2026-02-28', '2026-02-21', 28],
])('from %s to %s a business that began on %s was open for %i days', (desde, hasta, inicio, dias) => {
  // The 28 passed as `dias` is the upper limit, and is also the answer when there is no `desde`.
  // From the 21st to the 28th both ends count, which makes 8.
  expect(diasDeOperacion(desde, hasta, inicio, 28)).toBe(dias)
})

test('payroll that nobody has paid yet is taken off the profit, and what was paid beyond it is not given back', () => {
  const debe = resultados({
    venta: 40_000,
    utilidad_neta: 10_000,
    nomina: 10_000,
    nomina_proporcional: 12_000,
    fijos: 500,
  })
  // 15,000 paid against a share of 12,000: the extra 3,000 is not added to the profit.
  expect(gananciaEstimada({ ...debe, nomina: 15_000 })).toBe(10_000)
  // Unpaid is 12,000 − 10,000 = 2000, which leaves 8000 of profit, 20 % of sales. Costs are 40,000
  // − 8000, and 800 of profit a day over 30 days gives 24,000.
  expect(cifrasDeResultados(debe, 10)).toMatchObject({
    sinPagar: 2000,
    ganancia: 8000,
    margen: 20,
    costos: 32_000,
    ventaAlDia: 4000,
    gananciaProyectada: 24_000,
  })
  // Zero sales and zero days must give 0, not NaN.
  expect(cifrasDeResultados(resultados(), 0)).toMatchObject({ margen: 0, ventaAlDia: 0, ventaProyectada: 0 })
  // The filter drops rows of zero, among them the terminal fee, which would otherwise be listed or
  // not depending on the country.
  expect(lineasDeResultados(debe).filter(({ monto }) => monto > 0)).toEqual([
    { etiqueta: 'Ventas (sin propinas)', monto: 40_000 },
    { etiqueta: 'Nómina', monto: 12_000, negativo: true, nota: 'pagado $10,000.00' },
    { etiqueta: 'Renta y servicios fijos', monto: 500, negativo: true },
    { etiqueta: 'Ganancia estimada', monto: 8000, fuerte: true, negativo: false },
  ])
})
