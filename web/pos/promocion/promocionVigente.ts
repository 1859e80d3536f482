import type { Fila } from '@/core/backend/Fila.ts'

/** Where the customer takes the food. */
export type CanalPromocion = 'dine_in' | 'pickup' | 'delivery'

/** Weekday and time ("HH:MM:SS") by the branch's clock. */
export interface Momento {
  readonly dia: string
  readonly hora: string
}

export function promocionVigente(
  promocion: Fila<'promotions'>,
  canal: CanalPromocion,
  { dia, hora }: Momento,
): boolean {
  const { valid_days: dias, valid_from_time: desde, valid_until_time: hasta } = promocion
  const esHoy = dias.length === 0 || dias.includes(dia)
  return promocion[`valid_${canal}`] && esHoy && (!desde || !hasta || (desde <= hora && hora <= hasta))
}
