import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { masDias } from '@/core/fechas/masDias.ts'

// Dates are `YYYY-MM-DD`, and a month is its first day.

const escribir = (fecha: string, opciones: Intl.DateTimeFormatOptions): string =>
  formatoDeFecha('es-MX', opciones).format(fechaDeTexto(fecha))

/** "5 de ene" */
export const diaYMes = (fecha: string): string =>
  `${escribir(fecha, { day: 'numeric' })} de ${escribir(fecha, { month: 'short' })}`

/** "5 de enero" */
export const diaYMesEntero = (fecha: string): string => escribir(fecha, { day: 'numeric', month: 'long' })

/** "5 ene 2027" */
export const fechaCorta = (fecha: string): string =>
  escribir(fecha, { day: 'numeric', month: 'short', year: 'numeric' })

/** "05 ene 2027", for lists, where dates stand below each other */
export const fechaEnLista = (fecha: string): string =>
  escribir(fecha, { day: '2-digit', month: 'short', year: 'numeric' })

/** "5 de enero de 2027" */
export const diaMesYAno = (fecha: string): string => escribir(fecha, { dateStyle: 'long' })

/** "ene 27" */
export const mesBreve = (mes: string): string => escribir(mes, { month: 'short', year: '2-digit' })

/** The month in which a date lies. */
const mesDe = (fecha: string): string => `${fecha.slice(0, 7)}-01`
export const mesSiguiente = (mes: string): string => mesDe(masDias(mes, 31))
export const finDeMes = (mes: string): string => masDias(mesSiguiente(mes), -1)
