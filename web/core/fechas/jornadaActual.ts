import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { servicioActual, zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { jornada } from '@/core/fechas/jornada.ts'

/**
 * The day that the branch serves, as `YYYY-MM-DD`: "today" for whatever belongs to the evening, also after midnight.
 * Reports, months and books go by the calendar, `fechaHoyEnZona`.
 */
export function jornadaActual(momento: Date | string | number = ahoraServidor()): string {
  return jornada(servicioActual(), zonaHorariaActiva(), new Date(momento))
}
