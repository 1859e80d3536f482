import { formatearFecha } from '@/core/fechas/formatearFecha.ts'

/** "03 ene 2027", as the books' lists write it. */
export const fechaDeRegistro = (fecha: string): string =>
  formatearFecha(fecha, { day: '2-digit', month: 'short', year: 'numeric' })
