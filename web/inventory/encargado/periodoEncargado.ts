import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'
import { masDias } from '@/core/fechas/masDias.ts'

export type Periodo = 'hoy' | 'semana'

/** By the branch's days, of which today lasts as long as its evening. The week is today and the six days before it. */
export function rangoDe(
  periodo: Periodo,
  hoy = jornadaActual(),
  ultimo = fechaHoyEnZona(),
): { readonly desde: Date; readonly hasta: Date } {
  return {
    desde: inicioDelDia(masDias(hoy, periodo === 'hoy' ? 0 : -6)),
    hasta: new Date(inicioDelDia(masDias(ultimo, 1)).getTime() - 1),
  }
}

export const esDeHoy = (momento: string): boolean => fechaEnZona(momento) >= jornadaActual()
