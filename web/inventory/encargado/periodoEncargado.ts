import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { masDias } from '@/core/fechas/masDias.ts'

export type Periodo = 'hoy' | 'semana'

/** By the branch's days. The week is today and the seven days before it. */
export function rangoDe(
  periodo: Periodo,
  hoy = fechaHoyEnZona(),
): { readonly desde: Date; readonly hasta: Date } {
  return {
    desde: inicioDelDia(masDias(hoy, periodo === 'hoy' ? 0 : -7)),
    hasta: new Date(inicioDelDia(masDias(hoy, 1)).getTime() - 1),
  }
}

export const esDeHoy = (momento: string): boolean => fechaEnZona(momento) === fechaHoyEnZona()
