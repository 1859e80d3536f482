import { hoyParaElegir } from '@/core/fechas/hoyParaElegir.ts'

/** From the first moment of the date's month to the date itself; without one, to the branch's today. */
export function rangoMesActual(fecha = hoyParaElegir()): { from: Date; to: Date } {
  return { from: new Date(fecha.getFullYear(), fecha.getMonth(), 1), to: fecha }
}
