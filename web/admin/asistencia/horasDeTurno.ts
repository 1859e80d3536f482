import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'
import { minutosDesde } from '@/core/fechas/minutosDesde.ts'

// All of it by the branch's clock, and by the day being served: after midnight the evening's people are still at work.

export const inicioDeHoy = (): string => inicioDelDia(jornadaActual()).toISOString()

/** When a shift began; one from another day says which. */
export function horaDeEntrada(entrada: string): string {
  if (fechaEnZona(entrada) >= jornadaActual()) return formatearFecha(entrada, 'hora')
  const dia = (['weekday', 'day', 'month'] as const).map((parte) =>
    formatearFecha(entrada, { [parte]: parte === 'day' ? 'numeric' : 'short' }),
  )
  return `${dia.join(' ')}, ${formatearFecha(entrada, 'hora')}`
}

/** How long a shift took, or has taken until now. */
export function duracionTurno(entrada: string, hasta: number): string {
  const minutos = minutosDesde(entrada, hasta)
  return `${Math.floor(minutos / 60)}h ${String(minutos % 60).padStart(2, '0')}m`
}
