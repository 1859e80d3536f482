/*
 * Pins down the arithmetic of a month's distribution and the wording of what its books lack. The
 * cases spread one sample month and change a field or two, so a new figure in that sample shifts
 * the expected numbers of both calculation tests.
 */
import { expect, test } from 'vitest'
import { calcularReparto, provisionAguinaldo, repartidoDeMas } from '@/finance/reparto/calcularReparto.ts'
import { pendientesDelMes } from '@/finance/reparto/pendientesDelMes.ts'

const socios = (...porcentajes: number[]) =>
  porcentajes.map((porcentaje, i) => ({ nombre: `Socio ${i + 1}`, porcentaje }))
/**
 * Set aside are 2500 + 10,000 (10 % of the profit) + 7500 = 20,000, which leaves 80,000. While
 * `saldoDisponible` is null, `porPagar` takes nothing off.
 */
const mes = {
  ganancia: 100_000,
  venta: 300_000,
  nominaMensual: 60_000,
  config: { aguinaldo_dias: 15, iva_pct: 0, isr_pct: 10, reserva_fija: 7500 },
  socios: socios(33.33, 33.33, 33.34),
  saldoDisponible: null,
  porPagar: 10_000,
}
const montos = (datos: Parameters<typeof calcularReparto>[0]) =>
  calcularReparto(datos).partes.map(({ monto }) => monto)

test('a profit less what is set aside, and no more than the money that is there', () => {
  expect(calcularReparto(mes)).toMatchObject({
    aguinaldo: 2500,
    isr: 10_000,
    provisiones: 20_000,
    repartible: 80_000,
    limitadoPorSaldo: false,
  })
  // The balance now sets the limit: 50,000 - 10,000 owed - 20,000 set aside = 20,000, of which
  // 33.34 % is 6668.
  expect(calcularReparto({ ...mes, saldoDisponible: 50_000 })).toMatchObject({
    repartible: 20_000,
    limitadoPorSaldo: true,
    partes: [{ monto: 6666 }, { monto: 6666 }, { monto: 6668 }],
  })
  expect(calcularReparto({ ...mes, saldoDisponible: 0 }).repartible).toBe(0)
  // A loss bears no income tax, but the other 10,000 stay set aside: -500 - 10,000 = -10,500.
  expect(calcularReparto({ ...mes, ganancia: -500 })).toMatchObject({
    isr: 0,
    disponibleTrasProvisiones: -10_500,
    repartible: 0,
  })
  expect(provisionAguinaldo(60_000, -3)).toBe(0)
  // Corrected afterwards, a month tells what it did not bring.
  const registrado = { ...calcularReparto(mes), config: mes.config }
  const deMas = [mes, { ...mes, ganancia: 90_000 }, { ...mes, ganancia: 110_000 }, { ...mes, ganancia: -5 }]
  // At a profit of 90,000 the tax falls to 9000, so 90,000 - 19,000 = 71,000 could be shared, 9000
  // less than the 80,000 registered. A better month gives 0, not a negative number.
  expect(deMas.map((ahora) => repartidoDeMas(registrado, ahora))).toEqual([0, 9000, 0, 80_000])
})

test('the parts of all partners come to the whole, to the cent', () => {
  const { config } = mes
  for (const centavos of [1, 2, 99, 100_001, 7_777_777]) {
    const ganancia = centavos / 100
    const todo = { ...mes, ganancia, config: { ...config, isr_pct: 0, reserva_fija: 0, aguinaldo_dias: 0 } }
    // These percentages add up to exactly 100, and with nothing set aside the whole profit is
    // shared.
    const suma = montos({ ...todo, socios: socios(12.5, 33.33, 20.83, 33.34) }).reduce((a, b) => a + b, 0)
    expect(Math.round(suma * 100)).toBe(centavos)
  }
  // Percentages that come to 99.99 leave the remaining 2 of 20,000 with nobody.
  expect(montos({ ...mes, saldoDisponible: 50_000, socios: socios(33.33, 33.33, 33.33) })).toEqual([
    6666, 6666, 6666,
  ])
})

test('what the month still lacks is listed by how much it matters', () => {
  // Equal day counts are complete: only fewer days with expenses than with sales are reported.
  const completo = {
    comision: { dias: 0, desde: null, hasta: null, terminales: [] },
    cuentasAbiertas: 0,
    gastosPorRevisar: 0,
    cargosSinGasto: 0,
    nomina_pendiente: 0,
    fijos_pendiente: 0,
    confiabilidad: { dias_con_gastos: 5, dias_con_venta: 5 },
  }
  expect(pendientesDelMes(completo)).toEqual([])
  expect(
    pendientesDelMes({
      comision: { dias: 2, desde: '2026-12-03', hasta: '2026-12-09', terminales: ['N950'] },
      cuentasAbiertas: 2,
      gastosPorRevisar: 1,
      cargosSinGasto: 3,
      nomina_pendiente: 10.5,
      fijos_pendiente: 20,
      confiabilidad: { dias_con_gastos: 4, dias_con_venta: 5 },
    }),
  ).toEqual([
    '2 cuentas del mes sin cerrar',
    '1 gasto por revisar',
    '3 cargos de la tarjeta sin gasto',
    'Nómina sin pago registrado por $10.50: no se ha descontado de la ganancia',
    'Gastos fijos sin pago registrado por $20.00: no se han descontado de la ganancia',
    'Gastos capturados en 4 de 5 días con venta',
    'Comisión de la terminal sin leer entre el 3 de dic y el 9 de dic: no se ha descontado de la ganancia. Actualízala en Terminal.',
    expect.stringContaining('La terminal N950 no tiene sucursal'),
  ])
})
