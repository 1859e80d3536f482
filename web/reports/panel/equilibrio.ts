import { masDias } from '@/core/fechas/masDias.ts'
import { leerResultadosPeriodo, type ResultadosPeriodo } from '@/finance/resultados/ResultadosPeriodo.ts'

/** The days before today by which the costs are judged. */
const DIAS = 30

/**
 * What has to be sold today so that the day's costs are covered; null where the results do not tell. Payroll and fixed
 * costs are today's: results count them from the day on which somebody wrote them down.
 */
export function puntoEquilibrioDiario(
  resultados: ResultadosPeriodo,
  deHoy: Pick<ResultadosPeriodo, 'nomina_proporcional' | 'fijos_proporcional'>,
): number | null {
  const { dias, venta, utilidad_neta, nomina, fijos, costos_centrales } = resultados
  if (venta <= 0 || dias <= 0) return null
  const costosVariables = venta - utilidad_neta - (nomina + fijos + costos_centrales)
  const parteVariable = costosVariables / venta
  if (parteVariable >= 1) return null
  const costosFijos = deHoy.nomina_proporcional + deHoy.fijos_proporcional + costos_centrales / dias
  // Nobody has written a cost down: nothing would be covered, in green.
  return costosFijos > 0 ? costosFijos / (1 - parteVariable) : null
}

/** A young restaurant is measured from its first expense on: the days before it had no costs. */
export async function leerPuntoEquilibrio(sucursal: string, hoy: string): Promise<number | null> {
  const desde = masDias(hoy, -DIAS)
  const ayer = masDias(hoy, -1)
  const [resultados, deHoy] = await Promise.all([
    leerResultadosPeriodo(sucursal, desde, ayer),
    leerResultadosPeriodo(sucursal, hoy, hoy),
  ])
  const { primer_gasto } = resultados
  const esJoven = primer_gasto !== null && primer_gasto > desde && primer_gasto <= ayer
  return puntoEquilibrioDiario(
    esJoven ? await leerResultadosPeriodo(sucursal, primer_gasto, ayer) : resultados,
    deHoy,
  )
}
