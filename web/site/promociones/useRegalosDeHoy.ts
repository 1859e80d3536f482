/*
 * Works out the promotions that hold now from the menu and the current time, and does so again
 * when either changes.
 */
import { useMemo } from 'react'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { type CartaDelSitio, useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { type RegaloDeHoy, regalosDeHoy } from '@/site/promociones/regalosDeHoy.ts'

const CADA_MS = 60_000
/**
 * One shared list, so that renders without a menu give the same reference each time.
 */
const NINGUNO: readonly RegaloDeHoy[] = []
/**
 * Stands outside the hook to remain the same function from render to render.
 */
const toda = (carta: CartaDelSitio) => carta

/** Goes with the clock: a menu stays open while people choose. */
export function useRegalosDeHoy(): readonly RegaloDeHoy[] {
  const { data: carta } = useCartaDelSitio(toda)
  const ahora = useAhora(CADA_MS)
  return useMemo(() => (carta ? regalosDeHoy(carta, ahora) : NINGUNO), [carta, ahora])
}
