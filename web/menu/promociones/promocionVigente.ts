import type { Fila } from '@/core/backend/Fila.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { jornada, type Servicio } from '@/core/fechas/jornada.ts'
import { SEMANA } from '@/core/fechas/semana.ts'

/** Where the customer takes the food. */
export type CanalPromocion = 'dine_in' | 'pickup' | 'delivery'

/** When and where a promotion counts. */
export type TerminosPromocion = Pick<
  Fila<'promotions'>,
  'valid_days' | 'valid_from_time' | 'valid_until_time' | `valid_${CanalPromocion}`
>

/** Weekday and time ("HH:MM:SS") by the branch's clock. */
interface Momento {
  readonly dia: string
  readonly hora: string
  /** Whether it is after midnight and the branch still serves the evening before. */
  readonly sigueAnoche: boolean
}

export function momentoEnZona(zona: string, ahora = ahoraServidor(), servicio?: Servicio): Momento {
  const momento = new Date(ahora)
  const reloj = { timeZone: zona, hour: '2-digit', minute: '2-digit', second: '2-digit' } as const
  const fecha = fechaEnZona(momento, zona)
  return {
    dia: SEMANA.at(new Date(fecha).getUTCDay() - 1)?.clave ?? '',
    hora: formatoDeFecha('sv-SE', reloj).format(momento),
    sigueAnoche: servicio !== undefined && jornada(servicio, zona, momento) < fecha,
  }
}

/**
 * Hours that go past midnight belong to the day on which they began, and what has no hour to end lasts as long as the
 * evening. The backend knows the same rule as `se_ofrece`.
 */
export function promocionVigente(
  promocion: TerminosPromocion,
  canal: CanalPromocion,
  momento: Momento,
): boolean {
  const { valid_days: dias, valid_from_time: desde, valid_until_time: hasta } = promocion
  const { dia, hora } =
    momento.sigueAnoche && !hasta ? { dia: diaAnterior(momento.dia), hora: '23:59:59' } : momento
  const empezo = !desde || desde <= hora
  const sigue = !hasta || hora <= hasta
  const pasaDeMedianoche = desde && hasta && hasta < desde
  const suDia = empezo ? dia : diaAnterior(dia)
  return (
    promocion[`valid_${canal}`] &&
    (pasaDeMedianoche ? empezo || sigue : empezo && sigue) &&
    (dias.length === 0 || dias.includes(suDia))
  )
}

function diaAnterior(dia: string): string {
  return SEMANA.at(SEMANA.findIndex(({ clave }) => clave === dia) - 1)?.clave ?? ''
}
