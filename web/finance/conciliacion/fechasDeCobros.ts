import { formatearFecha } from '@/core/fechas/formatearFecha.ts'

const hora = (momento: string) =>
  formatearFecha(momento, { hour: 'numeric', minute: '2-digit', hour12: true })

/** "1 ene" */
const diaCorto = (fecha: string): string => formatearFecha(fecha, { day: 'numeric', month: 'short' })

/** "vie 1 ene", of a moment or a date */
export const diaDeCobro = (fecha: string): string =>
  `${formatearFecha(fecha, { weekday: 'short' })} ${diaCorto(fecha)}`

/** "vie 1 ene, 7:45 p.m." */
export const momentoDeCobro = (momento: string): string => `${diaDeCobro(momento)}, ${hora(momento)}`

/** "1 ene, 7:45 p.m." */
export const momentoBreve = (momento: string): string => `${diaCorto(momento)}, ${hora(momento)}`
