import { hoyParaElegir } from '@/core/fechas/hoyParaElegir.ts'
import { rangoMesActual } from '@/core/fechas/rangoMesActual.ts'

/** This month so far, yesterday, or as many days as it says, of which today is the last. */
export type Periodo = 'mes' | 'hoy' | 'ayer' | `${number}`

/** The days of a period, where the branch stands; what is none counts as this month. */
export function rangoDePeriodo(periodo: Periodo, ahora = hoyParaElegir()): { from: Date; to: Date } {
  if (periodo === 'ayer') return { from: diasAntes(ahora, 1), to: diasAntes(ahora, 1) }
  const dias = periodo === 'hoy' ? 1 : Number(periodo)
  return dias >= 1 ? { from: diasAntes(ahora, dias - 1), to: ahora } : rangoMesActual(ahora)
}

/** Counted by the calendar, since a day on which the clocks change has 23 or 25 hours. */
function diasAntes(momento: Date, dias: number): Date {
  const antes = new Date(momento)
  antes.setDate(antes.getDate() - dias)
  return antes
}
