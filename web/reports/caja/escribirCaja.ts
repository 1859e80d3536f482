import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'

/** What is not known yet is a dash, never nothing. */
export const importeOGuion = (importe: number | null) => (importe === null ? '-' : formatearMoneda(importe))

export const horaDeCaja = (momento: string | null) =>
  momento
    ? formatearFecha(momento, {
        ...{ day: 'numeric', month: 'short' },
        ...{ hour: '2-digit', minute: '2-digit', hourCycle: 'h23' },
      })
    : '-'
