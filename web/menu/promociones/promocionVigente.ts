import type { Fila } from '@/core/backend/Fila.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { SEMANA } from '@/core/fechas/semana.ts'

/** Where the customer takes the food. */
export type CanalPromocion = 'dine_in' | 'pickup' | 'delivery'

/** When and where a promotion counts. */
export type TerminosPromocion = Pick<
  Fila<'promotions'>,
  'valid_days' | 'valid_from_time' | 'valid_until_time' | `valid_${CanalPromocion}`
>

/** Weekday and time ("HH:MM:SS") by the branch's clock. */
export interface Momento {
  readonly dia: string
  readonly hora: string
}

export function momentoEnZona(zona: string, ahora = ahoraServidor()): Momento {
  const momento = new Date(ahora)
  const reloj = { timeZone: zona, hour: '2-digit', minute: '2-digit', second: '2-digit' } as const
  return {
    dia: SEMANA.at(new Date(fechaEnZona(momento, zona)).getUTCDay() - 1)?.clave ?? '',
    hora: formatoDeFecha('sv-SE', reloj).format(momento),
  }
}

/** Hours that go past midnight belong to the day on which they began. The backend knows the same rule as `se_ofrece`. */
export function promocionVigente(
  promocion: TerminosPromocion,
  canal: CanalPromocion,
  { dia, hora }: Momento,
): boolean {
  const { valid_days: dias, valid_from_time: desde, valid_until_time: hasta } = promocion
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
