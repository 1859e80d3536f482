import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { SEMANA } from '@/core/fechas/semana.ts'

/** Today's weekday where the restaurant stands, as the backend writes it. */
export function diaSemanaEnZona(zona = zonaHorariaActiva()): string {
  return SEMANA.at(new Date(fechaHoyEnZona(zona)).getUTCDay() - 1)?.clave ?? ''
}
