import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { fechaLocal } from '@/core/fechas/fechaLocal.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'

interface LimitesDelRango {
  /** First and last moment, both included, for columns that hold a moment. */
  readonly desde: string
  readonly hasta: string
  /** First and last day as `YYYY-MM-DD`, for columns that hold a date and for functions that take one. */
  readonly primerDia: string
  readonly ultimoDia: string
}

/**
 * What to ask the backend for; null as long as no day is chosen. The days are chosen on the device, and begin and end where
 * the branch stands: otherwise an owner on a journey would read other totals than the till.
 */
export function limitesDelRango(
  { from, to = from }: RangoFechas,
  zona = zonaHorariaActiva(),
): LimitesDelRango | null {
  if (!from || !to) return null
  const diaSiguiente = new Date(to.getFullYear(), to.getMonth(), to.getDate() + 1)
  return {
    desde: inicioDelDia(fechaLocal(from), zona).toISOString(),
    hasta: new Date(inicioDelDia(fechaLocal(diaSiguiente), zona).getTime() - 1).toISOString(),
    primerDia: fechaLocal(from),
    ultimoDia: fechaLocal(to),
  }
}
