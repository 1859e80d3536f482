import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'

/** By then every evening has ended. */
const NOCHE_MS = 6 * 60 * 60 * 1000

/**
 * The day that counts as today in a branch of another zone, while the open one serves `jornada`: after midnight it is still the
 * evening there too, but not in its morning.
 */
export function hoyEnOtraZona(jornada: string, zona: string, ahora: number): string {
  const [, hoy = jornada] = [
    jornada,
    fechaEnZona(new Date(ahora), zona),
    fechaEnZona(new Date(ahora - NOCHE_MS), zona),
  ].toSorted()
  return hoy
}
