/*
 * Writes timestamps as short Spanish texts of several lengths. They all go through escribir, so
 * they share the language and the time zone from zonaHorariaActiva, not that of the device.
 */
import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { diaYMesEnCifras } from '@/core/fechas/diaYMesEnCifras.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'

/**
 * The zone is asked for on each call, so a change of it applies to the next text.
 */
const escribir = (fecha: string, opciones: Intl.DateTimeFormatOptions): string =>
  formatoDeFecha('es', { timeZone: zonaHorariaActiva(), ...opciones }).format(new Date(fecha))

/**
 * With h23 midnight reads 00, never 24.
 */
const hora = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const

/** "05/03/25" */
export function fechaBreve(fecha: string): string {
  // Relies on Spanish writing day, month and year in that order with slashes: "05/03/25" splits
  // into 05, 03 and 25.
  const [dia = '', mes = '', ano] = escribir(fecha, {
    day: '2-digit',
    month: '2-digit',
    year: '2-digit',
  }).split('/')
  return `${diaYMesEnCifras(dia, mes)}/${ano}`
}

/** "5 mar 25, 14:30" */
export const fechaYHora = (fecha: string): string =>
  `${escribir(fecha, { day: 'numeric', month: 'short', year: '2-digit' })}, ${escribir(fecha, hora)}`

/** "05 mar 14:30" */
export const diaYHora = (fecha: string): string =>
  `${escribir(fecha, { day: '2-digit', month: 'short' })} ${escribir(fecha, hora)}`

/** "5 de marzo, 2025" */
export const fechaLarga = (fecha: string): string =>
  `${escribir(fecha, { day: 'numeric', month: 'long' })}, ${escribir(fecha, { year: 'numeric' })}`
