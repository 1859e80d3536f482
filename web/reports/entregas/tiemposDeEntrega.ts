import { formatearFecha } from '@/core/fechas/formatearFecha.ts'

type Momento = string | null | undefined

/** "1:05 p.m."; a dash for what has not happened. */
export function horaAmPm(momento: Momento): string {
  return momento ? formatearFecha(momento, { hour: 'numeric', minute: '2-digit', hour12: true }) : '—'
}

/** To the nearest minute; null while one of both is still to come. */
export function minutosEntre(desde: Momento, hasta: Momento): number | null {
  return desde && hasta ? Math.round((Date.parse(hasta) - Date.parse(desde)) / 60_000) : null
}

/** How long a driver was on the road, in whole minutes that are over. */
export function minutosEnCamino(desde: Momento, hasta: Momento): number | null {
  return desde && hasta ? Math.trunc((Date.parse(hasta) - Date.parse(desde)) / 60_000) : null
}
