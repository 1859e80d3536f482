import type { ResultadosPeriodo } from '@/finance/resultados/ResultadosPeriodo.ts'

/** A smaller difference between what was paid and what should have been is rounding, and not shown. */
export const DIFERENCIA_VISIBLE = 0.5

interface CifrasDeResultados {
  /** The payroll that was paid, or the payroll of the period's days where that is more. */
  readonly nomina: number
  readonly fijos: number
  /** The part of payroll and fixed costs that was not paid yet. */
  readonly sinPagar: number
  readonly ganancia: number
  /** In percent, with one decimal. */
  readonly margen: number
  readonly costos: number
  readonly ventaAlDia: number
  readonly gananciaAlDia: number
  /** What 30 days bring at this pace. */
  readonly ventaProyectada: number
  readonly gananciaProyectada: number
}

/** What people read out of results. `dias` are those on which the business was open: see `diasDeOperacion`. */
export function cifrasDeResultados(resultados: ResultadosPeriodo, dias: number): CifrasDeResultados {
  const { venta } = resultados
  const nomina = Math.max(resultados.nomina, resultados.nomina_proporcional)
  const fijos = Math.max(resultados.fijos, resultados.fijos_proporcional)
  const ganancia = gananciaEstimada(resultados)
  const alDia = (monto: number) => (dias > 0 ? monto / dias : 0)
  return {
    nomina,
    fijos,
    sinPagar: nomina - resultados.nomina + (fijos - resultados.fijos),
    ganancia,
    margen: venta > 0 ? Math.round((ganancia / venta) * 1000) / 10 : 0,
    costos: venta - ganancia,
    ventaAlDia: alDia(venta),
    gananciaAlDia: alDia(ganancia),
    ventaProyectada: alDia(venta) * 30,
    gananciaProyectada: alDia(ganancia) * 30,
  }
}

/** The net profit, less the payroll and fixed costs of these days that nobody has paid yet. */
export function gananciaEstimada(resultados: ResultadosPeriodo): number {
  const { utilidad_neta, nomina, nomina_proporcional, fijos, fijos_proporcional } = resultados
  return utilidad_neta - Math.max(0, nomina_proporcional - nomina) - Math.max(0, fijos_proporcional - fijos)
}
