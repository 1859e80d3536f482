/*
 * Turns the results of one period into the ordered rows of an income statement. Payroll, fixed
 * costs and profit come from `cifrasDeResultados`, which counts what these days owe even when it
 * is unpaid; the other amounts are taken from the results as they are. Costs keep their amount as
 * given and carry `negativo`.
 */
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { paisEmpresa } from '@/core/empresa/empresaActual.ts'
import { cifrasDeResultados, DIFERENCIA_VISIBLE } from '@/finance/resultados/cifrasDeResultados.ts'
import type { LineaResultadoProps } from '@/finance/resultados/LineaResultado.tsx'
import type { ResultadosPeriodo } from '@/finance/resultados/ResultadosPeriodo.ts'

/**
 * Keys are the categories in `otros_gastos`. A category without an entry here is listed under its
 * own key.
 */
export const etiquetasDeGasto: Readonly<Record<string, string>> = {
  supplies: 'Insumos y desechables',
  services: 'Servicios',
  transport: 'Transporte',
  maintenance: 'Mantenimiento',
  marketing: 'Publicidad',
  other: 'Otros (incluye sin categoría)',
}

/**
 * An undefined or empty note adds no `nota` key at all, so a row without one equals a plain
 * literal in the tests.
 */
export const lineaDeCosto = (etiqueta: string, monto: number, nota?: string): LineaResultadoProps => ({
  etiqueta,
  monto,
  negativo: true,
  ...(nota && { nota }),
})

/** For lines that say nothing where there was none. */
export const siHubo = (linea: LineaResultadoProps) => (linea.monto > 0 ? [linea] : [])

/** Expected in Mexico, so that a restaurant sees whether it is known; elsewhere few have these terminals. */
export function comisionDeTerminal(monto: number): readonly LineaResultadoProps[] {
  const linea = lineaDeCosto('Comisión terminal Mercado Pago', monto)
  return paisEmpresa().code === 'MX' ? [linea] : siHubo(linea)
}

/** The income statement of a period, from sales down to the estimated profit. */
export function lineasDeResultados(resultados: ResultadosPeriodo): LineaResultadoProps[] {
  // Taken over all days of the period, so that the costs and the profit below rest on the same
  // count of days.
  const { nomina, fijos, ganancia } = cifrasDeResultados(resultados, resultados.dias)
  // The note appears only when the cost exceeds what was paid by more than `DIFERENCIA_VISIBLE`:
  // payroll of 12,000 with 10,000 paid reads "pagado $10,000.00", while 500 of 500 has no note.
  const conPagado = (etiqueta: string, monto: number, pagado: number) =>
    lineaDeCosto(
      etiqueta,
      monto,
      monto - pagado > DIFERENCIA_VISIBLE ? `pagado ${formatearMoneda(pagado)}` : undefined,
    )
  return [
    { etiqueta: 'Ventas (sin propinas)', monto: resultados.venta },
    lineaDeCosto('Ingredientes', resultados.insumos_gastos),
    ...siHubo(lineaDeCosto('Insumos recibidos de bodega', resultados.insumos_bodega)),
    { etiqueta: 'Utilidad bruta', monto: resultados.utilidad_bruta, fuerte: true },
    conPagado('Nómina', nomina, resultados.nomina),
    conPagado('Renta y servicios fijos', fijos, resultados.fijos),
    ...Object.entries(resultados.otros_gastos).map(([categoria, monto]) =>
      lineaDeCosto(etiquetasDeGasto[categoria] ?? categoria, monto),
    ),
    ...comisionDeTerminal(resultados.comision_terminal),
    ...siHubo(lineaDeCosto('Comisión pagos en línea', resultados.comision_stripe, 'estimada')),
    ...siHubo(lineaDeCosto('Costos centrales', resultados.costos_centrales)),
    { etiqueta: 'Ganancia estimada', monto: ganancia, fuerte: true, negativo: ganancia < 0 },
  ]
}
