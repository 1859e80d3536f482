import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'

/** Today's date where the branch stands, as `YYYY-MM-DD`; the device's own clock may be wrong, or set to another zone. */
export function fechaHoyEnZona(zona = zonaHorariaActiva()): string {
  return fechaEnZona(new Date(ahoraServidor()), zona)
}
