/*
 * Picks the promotion of the current weekday out of the site's carta, and again when a render
 * finds another carta or day.
 */
import { useMemo } from 'react'
import { diaSemanaEnZona } from '@/core/fechas/diaSemanaEnZona.ts'
import { type CartaDelSitio, useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { promoDelDia } from '@/site/menu/PromoDelDia.ts'

const toda = (carta: CartaDelSitio) => carta

export function usePromoDelDia() {
  const { data: carta } = useCartaDelSitio(toda)
  const dia = diaSemanaEnZona()
  return useMemo(() => carta && promoDelDia(carta, dia), [carta, dia])
}
