import { formatearFecha } from '@/core/fechas/formatearFecha.ts'

/** The warehouse belongs to no branch: its times are those of whoever looks at them. */
export function momentoDelEquipo(momento: string): string {
  return formatearFecha(momento, { dateStyle: 'medium', timeStyle: 'short', timeZone: undefined })
}
