import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'

/** The date of a moment where the branch stands, as `YYYY-MM-DD`. */
export function fechaEnZona(momento: Date | string, zona = zonaHorariaActiva()): string {
  // Sweden writes its dates this way.
  return formatoDeFecha('sv-SE', { timeZone: zona }).format(new Date(momento))
}
