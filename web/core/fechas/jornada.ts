import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { masDias } from '@/core/fechas/masDias.ts'

/** A branch's hours, as "HH:MM". */
export interface Horas {
  readonly abre: string
  readonly cierra: string
}

export interface Servicio extends Horas {
  /** When the drawers were opened that are open, or were within the last hour. */
  readonly cajas: readonly string[]
}

const MINUTO_MS = 60_000
const FIN_DE_LA_NOCHE = '06:00'

/**
 * Whether yesterday's hours go on after midnight, their last minute included. In the night in which the clocks go back
 * they show an hour twice: what has closed stays closed.
 */
export function sigueAnoche({ abre, cierra }: Horas, zona: string, momento: Date): boolean {
  if (cierra >= abre || horaEnZona(momento, zona) > cierra) return false
  const pasaron = momento.getTime() - inicioDelDia(fechaEnZona(momento, zona), zona).getTime()
  const [horas = 0, minutos = 0] = cierra.split(':').map(Number)
  return pasaron < (horas * 60 + minutos + 1) * MINUTO_MS
}

/**
 * The day that a branch serves, as `YYYY-MM-DD`: what belongs to the evening belongs to the day on which the evening began.
 * It also lasts while a drawer of that day is open and an hour longer, but not into the morning, for some are forgotten. The
 * backend knows the same rule as `jornada`.
 */
export function jornada(servicio: Servicio, zona: string, momento: Date): string {
  const hoy = fechaEnZona(momento, zona)
  const ayer = masDias(hoy, -1)
  const hayCaja =
    horaEnZona(momento, zona) < FIN_DE_LA_NOCHE &&
    servicio.cajas.some((abierta) => fechaEnZona(abierta, zona) === ayer)
  return hayCaja || sigueAnoche(servicio, zona, momento) ? ayer : hoy
}

const horaEnZona = (momento: Date, zona: string): string =>
  formatoDeFecha('sv-SE', { timeZone: zona, hour: '2-digit', minute: '2-digit' }).format(momento)
