import type { Fila } from '@/core/backend/Fila.ts'
import { SEMANA } from '@/core/fechas/semana.ts'

/** Where the customer takes the food. */
export type CanalPromocion = 'dine_in' | 'pickup' | 'delivery'

/** Weekday and time ("HH:MM:SS") by the branch's clock. */
export interface Momento {
  readonly dia: string
  readonly hora: string
}

/** Hours that go past midnight belong to the day on which they began. The backend knows the same rule as `se_ofrece`. */
export function promocionVigente(
  promocion: Fila<'promotions'>,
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
