import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'

const dia = new Intl.DateTimeFormat('es', { day: '2-digit', month: 'short', year: 'numeric' })
const hora = new Intl.DateTimeFormat('es', { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' })

/** "05 ene 2027", by the device's clock. */
export const fechaCorta = (texto: string): string => dia.format(fechaDeTexto(texto))

/** "05 ene 2027 17:30". */
export const fechaYHora = (momento: string): string =>
  `${fechaCorta(momento)} ${hora.format(new Date(momento))}`
