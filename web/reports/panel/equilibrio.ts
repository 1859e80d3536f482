import { masDias } from '@/core/fechas/masDias.ts'
import { leerResultadosPeriodo, type ResultadosPeriodo } from '@/finance/resultados/ResultadosPeriodo.ts'

/** The days before today by which the costs are judged. */
const DIAS = 30

/** What has to be sold on a day so that its costs are covered; null where the results do not tell. */
export function puntoEquilibrioDiario(resultados: ResultadosPeriodo): number | null {
  const { dias, venta, utilidad_neta, nomina, fijos, costos_centrales } = resultados
  if (venta <= 0 || dias <= 0) return null
  const costosVariables = venta - utilidad_neta - (nomina + fijos + costos_centrales)
  const parteVariable = costosVariables / venta
  if (parteVariable >= 1) return null
  const costosFijos = resultados.nomina_proporcional + resultados.fijos_proporcional + costos_centrales
  return costosFijos / dias / (1 - parteVariable)
}

/** A young restaurant is measured from its first expense on: the days before it had no costs. */
export async function leerPuntoEquilibrio(sucursal: string, hoy: string): Promise<number | null> {
  const desde = masDias(hoy, -DIAS)
  const ayer = masDias(hoy, -1)
  const resultados = await leerResultadosPeriodo(sucursal, desde, ayer)
  const { primer_gasto } = resultados
  const esJoven = primer_gasto !== null && primer_gasto > desde && primer_gasto <= ayer
  return puntoEquilibrioDiario(
    esJoven ? await leerResultadosPeriodo(sucursal, primer_gasto, ayer) : resultados,
  )
}
