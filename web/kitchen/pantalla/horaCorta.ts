/*
 * Formats a moment as two-digit hour and minute, twelve-hour clock.
 */
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'

export const horaCorta = (momento: string | number) =>
  formatearFecha(momento, { hour: '2-digit', minute: '2-digit', hour12: true })
