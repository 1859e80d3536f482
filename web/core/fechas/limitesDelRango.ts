import { fechaLocal } from '@/core/fechas/fechaLocal.ts'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'

interface LimitesDelRango {
  /** First and last moment, both included, for columns that hold a moment. */
  readonly desde: string
  readonly hasta: string
  /** First and last day as `YYYY-MM-DD`, for columns that hold a date and for functions that take one. */
  readonly primerDia: string
  readonly ultimoDia: string
}

/** What to ask the backend for; null as long as no day is chosen. */
export function limitesDelRango({ from, to = from }: RangoFechas): LimitesDelRango | null {
  if (!from || !to) return null
  const inicio = new Date(from)
  inicio.setHours(0, 0, 0, 0)
  const fin = new Date(to)
  fin.setHours(23, 59, 59, 999)
  return {
    desde: inicio.toISOString(),
    hasta: fin.toISOString(),
    primerDia: fechaLocal(inicio),
    ultimoDia: fechaLocal(fin),
  }
}
