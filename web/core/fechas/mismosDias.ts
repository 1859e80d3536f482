import { fechaLocal } from '@/core/fechas/fechaLocal.ts'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'

/** Whether two ranges stand for the same days; a range without any is like no other. */
export function mismosDias(uno: RangoFechas, otro: RangoFechas): boolean {
  const dias = comoTexto(uno)
  return dias !== undefined && dias === comoTexto(otro)
}

const comoTexto = ({ from, to = from }: RangoFechas) => from && to && `${fechaLocal(from)} ${fechaLocal(to)}`
