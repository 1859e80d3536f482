import { formatearFecha } from '@/core/fechas/formatearFecha.ts'

/** "05 ene 2027", by the branch's calendar. */
export const fechaCorta = (texto: string): string =>
  formatearFecha(texto, { day: '2-digit', month: 'short', year: 'numeric' })

/** "05 ene 2027 17:30". */
export const fechaYHora = (momento: string): string =>
  `${fechaCorta(momento)} ${formatearFecha(momento, 'hora')}`
