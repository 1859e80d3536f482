import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'

const MINUTO_MS = 60_000
const HORA_MS = 60 * MINUTO_MS

/**
 * The moment at which a date (`YYYY-MM-DD`) begins where the branch stands. Searched for and not reckoned from the
 * zone's distance to UTC: where the clocks change at midnight, the day begins at one.
 */
export function inicioDelDia(fecha: string, zona = zonaHorariaActiva()): Date {
  const enUtc = Date.parse(`${fecha}T00:00:00Z`)
  let aunNo = enUtc - 15 * HORA_MS
  let yaEs = enUtc + 13 * HORA_MS
  while (yaEs - aunNo > MINUTO_MS) {
    const medio = aunNo + Math.floor((yaEs - aunNo) / MINUTO_MS / 2) * MINUTO_MS
    if (fechaEnZona(new Date(medio), zona) < fecha) aunNo = medio
    else yaEs = medio
  }
  return new Date(yaEs)
}
