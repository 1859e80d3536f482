/*
 * Takes the parts of the date by name, so the locale's own order and punctuation never reach the
 * ticket.
 */
import { diaYMesEnCifras } from '@/core/fechas/diaYMesEnCifras.ts'

/** "07/03 14:05" in the branch's time zone; nothing for what is no time. */
export function fechaComanda(instante: string | null | undefined, zonaHoraria: string): string {
  // A bare null would be read as 1970 and printed as a real date.
  const fecha = new Date(instante ?? '')
  if (Number.isNaN(fecha.getTime())) return ''
  const partes = Object.fromEntries(
    formato(zonaHoraria)
      .formatToParts(fecha)
      .map(({ type, value }) => [type, value]),
  )
  return `${diaYMesEnCifras(partes.day ?? '', partes.month ?? '')} ${partes.hour}:${partes.minute}`
}

const OPCIONES = {
  day: '2-digit',
  month: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
} as const

/**
 * `Intl` throws on a time zone it does not know; the ticket then shows the device's own time.
 */
function formato(timeZone: string): Intl.DateTimeFormat {
  try {
    return new Intl.DateTimeFormat('es-MX', { ...OPCIONES, timeZone })
  } catch {
    return new Intl.DateTimeFormat('es-MX', OPCIONES)
  }
}
