import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'

/** As the backend writes the weekdays of promotions. */
export const DIAS_SEMANA: readonly string[] = [
  'domingo',
  'lunes',
  'martes',
  'miercoles',
  'jueves',
  'viernes',
  'sabado',
]

/** Today's weekday where the restaurant stands. */
export function diaSemanaEnZona(zona = zonaHorariaActiva()): string {
  return DIAS_SEMANA[new Date(fechaHoyEnZona(zona)).getUTCDay()] ?? ''
}
