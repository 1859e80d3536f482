import { format, isSameDay, startOfDay } from 'date-fns'
import { es } from 'date-fns/locale/es'
import { minutosDesde } from '@/core/fechas/minutosDesde.ts'

// All of it by this device's clock and days.

export const inicioDeHoy = (): string => startOfDay(new Date()).toISOString()

export const horaCorta = (momento: string): string => format(new Date(momento), 'HH:mm')

/** When a shift began; one from another day says which. */
export const horaDeEntrada = (entrada: string, hoy = new Date()): string =>
  isSameDay(new Date(entrada), hoy)
    ? horaCorta(entrada)
    : format(new Date(entrada), 'EEE d MMM, HH:mm', { locale: es })

/** How long a shift took, or has taken until now. */
export function duracionTurno(entrada: string, hasta: number): string {
  const minutos = minutosDesde(entrada, hasta)
  return `${Math.floor(minutos / 60)}h ${String(minutos % 60).padStart(2, '0')}m`
}
