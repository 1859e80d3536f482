/*
 * Turns the figures of a month into what the investor's panel shows: labelled lines and Spanish
 * sentences. The income statement takes its subtotals as they come, while the cash flow works out
 * its own net from the sources. The two text functions give null where there is nothing to warn
 * about, so a caller can leave the notice out. Nothing is read or kept here; the same figures give
 * the same texts.
 */
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { PanelInversionista, ResultadosDelMes } from '@/finance/inversionista/PanelInversionista.ts'
import type { LineaResultadoProps } from '@/finance/resultados/LineaResultado.tsx'
import {
  comisionDeTerminal,
  etiquetasDeGasto,
  lineaDeCosto,
  siHubo,
} from '@/finance/resultados/lineasDeResultados.ts'
import type { PorFuente } from '@/finance/saldos/SaldosCuentas.ts'

/** The income statement of a month, from sales down to the net profit. */
export function lineasDelMes(mes: ResultadosDelMes): LineaResultadoProps[] {
  // Gross and net profit come with the month and are not added up from these lines, so a line
  // added or removed here changes no total. An expense category without a label shows its own key.
  return [
    { etiqueta: 'Ventas (sin propinas)', monto: mes.venta },
    lineaDeCosto('Costo de insumos', mes.costo_insumos),
    { etiqueta: 'Utilidad bruta', monto: mes.utilidad_bruta, fuerte: true },
    lineaDeCosto('Nómina', mes.nomina, mes.nomina_estimada ? 'estimada' : undefined),
    lineaDeCosto('Renta y servicios fijos', mes.fijos, mes.fijos_estimados ? 'estimados' : undefined),
    ...Object.entries(mes.otros_gastos).map(([categoria, monto]) =>
      lineaDeCosto(categoria === 'other' ? 'Otros' : (etiquetasDeGasto[categoria] ?? categoria), monto),
    ),
    ...comisionDeTerminal(mes.comision_terminal),
    ...siHubo(lineaDeCosto('Comisión pagos en línea', mes.comision_stripe, 'estimada')),
    ...siHubo(lineaDeCosto('Costos centrales (bodega, oficina)', mes.costos_centrales)),
    { etiqueta: 'Utilidad neta', monto: mes.utilidad_neta, fuerte: true, negativo: mes.utilidad_neta < 0 },
  ]
}

/**
 * A source at zero or below gets no line, and `sumar` goes through the same filter, so the listed
 * amounts and their sum agree: 500, 0 and -20 list one line and add up to 500.
 */
const positivos = (montos: PorFuente) => Object.entries(montos).filter(([, monto]) => monto > 0)
const sumar = (montos: PorFuente) => positivos(montos).reduce((suma, [, monto]) => suma + monto, 0)

/** What came in and went out in a month, and what that leaves after the partners got theirs. */
export function flujoDelMes({ entradas, salidas, comisiones, repartos }: ResultadosDelMes['flujo']) {
  // Commissions and payouts are taken off as they are, without the filter for positive amounts.
  // With 1000 in, 600 out, 30 of commissions and 200 for the partners, 170 is left.
  const neto = sumar(entradas) - sumar(salidas) - comisiones - repartos
  return {
    neto,
    entradas: positivos(entradas).map(([fuente, monto]) => ({ etiqueta: conMayuscula(fuente), monto })),
    salidas: [
      ...positivos(salidas).map(([fuente, monto]) => lineaDeCosto(conMayuscula(fuente), monto)),
      ...siHubo(lineaDeCosto('Comisiones de cobro', comisiones)),
      ...siHubo(lineaDeCosto('Repartos a socios', repartos)),
      { etiqueta: 'Flujo neto', monto: neto, fuerte: true, negativo: neto < 0 },
    ],
  }
}

/** What the month's figures still lack; nothing where they are complete. */
export function textoDeConfianza(mes: ResultadosDelMes): string | null {
  const { confiabilidad, nomina_estimada, fijos_estimados, nomina_pendiente, fijos_pendiente } = mes
  // Without these counts nothing is said, even where wages or fixed costs are estimated.
  if (!confiabilidad) return null
  const { dias_con_gastos, dias_con_venta, cortes_con_diferencia } = confiabilidad
  // Expenses should be there for a third of the days with sales, rounded down, and for one day at
  // least. With 20 days of sales 6 are needed, so 5 are too few; with 2 days the third is 0, and
  // `Math.max` still asks for one.
  const faltanGastos = dias_con_gastos < Math.max(1, Math.floor(dias_con_venta / 3))
  if (
    !faltanGastos &&
    !nomina_estimada &&
    !fijos_estimados &&
    !(nomina_pendiente > 0) &&
    !(fijos_pendiente > 0)
  )
    return null
  // Gives false when nothing is pending, which the filter below takes out before the sentences are
  // joined.
  const sinDescontar = (monto: number, de: string) =>
    monto > 0 &&
    `Faltan ${formatearImporte(monto)} de ${de} sin pago registrado, que todavía no se descuentan.`
  // The first sentence stands whenever this point is reached, whichever check led here.
  // Differences in cash counts are only added to a text that has another cause; alone they end in
  // the null above.
  return [
    `Gastos capturados en ${dias_con_gastos} de ${cuantos(dias_con_venta, 'día')} con venta.`,
    nomina_estimada && 'Parte de la nómina es estimada (sin pago real registrado).',
    sinDescontar(nomina_pendiente, 'nómina'),
    fijos_estimados && 'Parte de los gastos fijos es estimada.',
    sinDescontar(fijos_pendiente, 'gastos fijos'),
    cortes_con_diferencia > 0 && `${cuantos(cortes_con_diferencia, 'corte')} de caja con diferencia.`,
  ]
    .filter(Boolean)
    .join(' ')
}

export function textoSinGastos({ meses_sin_gastos: meses }: PanelInversionista['inversion']): string | null {
  if (meses <= 0) return null
  // Noun and verb change together: "1 mes del periodo no tiene", but "3 meses del periodo no
  // tienen".
  const cuales = meses === 1 ? 'mes del periodo no tiene' : 'meses del periodo no tienen'
  return `${meses} ${cuales} gastos capturados: la utilidad acumulada puede estar inflada.`
}
