/*
 * Pins down the arithmetic and the wording behind the investor's panel: return and payback time,
 * monthly pace, cash flow and the note on completeness. The objects hold just the fields a case
 * needs and are cast to the full type, so a helper that starts reading another field will find it
 * undefined here.
 */
import { expect, test } from 'vitest'
import type {
  PanelInversionista,
  ResultadosDelMes,
  Socio,
} from '@/finance/inversionista/PanelInversionista.ts'
import { rendimientoDeSocio, utilidadMensual } from '@/finance/inversionista/rendimientoDeSocio.ts'
import { flujoDelMes, textoDeConfianza } from '@/finance/inversionista/textosDelPanel.ts'

const socio = (mas: Partial<Socio>): Socio => ({
  user_id: '1',
  nombre: 'Sofía',
  porcentaje: 25,
  desde: '2026-01-01',
  inversion: 0,
  utilidad_acumulada: 100_000,
  repartos: 0,
  ...mas,
})

// By default the partner's part is 25 % of 1,000,000, so 250,000. Having earned 100,000 is 40 %,
// and the missing 150,000 at 10,000 a month takes 15 months. With one peso missing it still says
// one month. An own investment of 200,000 replaces the derived one: 50 %, then 10 months.
test.each([
  [socio({}), 40_000, 40, '~$10,000.00 al mes para este socio) la inversión se recupera en ~15 meses'],
  [socio({ utilidad_acumulada: 249_999 }), 40_000, 99.9996, '~1 mes.'],
  [socio({}), 0, 40, 'todavía no se puede estimar'],
  [socio({ utilidad_acumulada: 250_000 }), 0, 100, 'ya se recuperó'],
  [socio({ inversion: 200_000 }), 40_000, 50, '~10 meses'],
  [socio({ porcentaje: 0 }), 40_000, null, 'Falta registrar el monto'],
])('what a partner got back of a branch that cost a million: %#', (suyo, alMes, roi, texto) => {
  const rendimiento = rendimientoDeSocio(suyo, 1_000_000, alMes)
  expect(rendimiento.roi).toBe(roi)
  expect(rendimiento.recuperacion).toContain(texto)
})

test('the pace is that of three months, or else of the days that are over', () => {
  const panel = (utilidad_promedio_3m: number) =>
    ({
      inversion: { utilidad_promedio_3m },
      resultados: { utilidad_neta: 20_000, dias_transcurridos: 10, dias_mes: 30 },
    }) as PanelInversionista
  expect(utilidadMensual(panel(5), true)).toBe(5)
  // An average of 0 falls back on the running month: 20,000 in 10 days makes 60,000 in 30. A month
  // that is over is taken as it is.
  expect(utilidadMensual(panel(0), true)).toBe(60_000)
  expect(utilidadMensual(panel(0), false)).toBe(20_000)
  // Nobody is promised his money back by two days without wages after a season of losses.
  expect(utilidadMensual(panel(-5), true)).toBe(-5)
})

test('the cash flow counts what moved', () => {
  const { neto, salidas } = flujoDelMes({
    entradas: { efectivo: 100, tarjeta: -5 },
    salidas: { gastos: 30, nómina: 0 },
    comisiones: 4,
    repartos: 6,
  })
  // 100 − 30 − 4 − 6; the −5 under `tarjeta` is not counted. The payroll of 0 gets no line either.
  expect(neto).toBe(60)
  expect(salidas.map(({ etiqueta }) => etiqueta)).toEqual([
    'Gastos',
    'Comisiones de cobro',
    'Repartos a socios',
    'Flujo neto',
  ])
})

test.each([
  [0, 2, 0, 'Gastos capturados en 0 de 2 días con venta.'],
  [3, 9, 0, null],
  [
    3,
    9,
    7,
    'Gastos capturados en 3 de 9 días con venta. Faltan $7.00 de nómina sin pago registrado, que todavía no se descuentan.',
  ],
])(
  'expenses on %i of %i days, and %i of payroll to be paid',
  (dias_con_gastos, dias_con_venta, falta, texto) => {
    // Three of nine days raises no remark by itself, but is mentioned once payroll is pending.
    const confiabilidad = { dias_con_gastos, dias_con_venta, cortes_con_diferencia: 0 }
    expect(textoDeConfianza({ confiabilidad, nomina_pendiente: falta } as ResultadosDelMes)).toBe(texto)
  },
)
