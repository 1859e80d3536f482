import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'

/** As the backend writes the weekdays of promotions. */
const DIAS = ['domingo', 'lunes', 'martes', 'miercoles', 'jueves', 'viernes', 'sabado'] as const

/** Today's weekday where the restaurant stands. */
export function diaSemanaEnZona(zona = zonaHorariaActiva()): string {
  return DIAS[new Date(fechaHoyEnZona(zona)).getUTCDay()] ?? ''
}
