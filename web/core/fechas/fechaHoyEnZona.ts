import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'

/** Today's date where the branch stands, as `YYYY-MM-DD`; the device's own clock may be set to another zone. */
export function fechaHoyEnZona(zona = zonaHorariaActiva()): string {
  // Sweden writes its dates this way.
  return new Intl.DateTimeFormat('sv-SE', { timeZone: zona }).format(new Date())
}
