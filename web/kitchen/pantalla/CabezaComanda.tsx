/*
 * Draws the coloured head of a round's card. The age in seconds since the round was created feeds
 * two separate readings of the clock: one picks the colour through the thresholds, the other gives
 * the minutes in large type. The names and details come from tituloComanda, and the colour state
 * is also exported as a hook so that other parts can agree with the head.
 */
import { Phone, ShoppingBag } from 'lucide-react'
import type { CabezaDeComanda } from '@/kitchen/comandas/ComandaPantalla.ts'
import { type EstadoTiempo, estadoTiempo, type Umbrales } from '@/kitchen/pantalla/estadoTiempo.ts'
import { horaCorta } from '@/kitchen/pantalla/horaCorta.ts'
import { tituloComanda } from '@/kitchen/pantalla/tituloComanda.ts'
import { useCadaSegundo } from '@/kitchen/pantalla/useCadaSegundo.ts'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * Each state sets background and text together, since white would be hard to read on the yellow.
 */
const COLORES: Readonly<Record<EstadoTiempo, string>> = {
  ok: 'bg-emerald-700 text-white',
  aviso: 'bg-yellow-400 text-black',
  tarde: 'bg-red-700 text-white',
}

/**
 * Age in whole seconds: 90,500 ms gives 90. A creation time ahead of this device's clock would
 * give a negative age, so it is held at 0.
 */
const edad = (desde: string, ahora: number) => Math.max(0, Math.floor((ahora - Date.parse(desde)) / 1_000))

/**
 * A hook, so it must be called unconditionally on each render of a component.
 */
export function useEstadoTiempo({ created_at }: CabezaDeComanda, umbrales: Umbrales): EstadoTiempo {
  return useCadaSegundo((ahora) => estadoTiempo(edad(created_at, ahora), umbrales))
}

interface CabezaComandaProps {
  readonly comanda: CabezaDeComanda
  /** The round's place among the cards, from 1. */
  readonly lugar: number
  /**
   * Compared with an age in seconds, not with the minutes that the card shows.
   */
  readonly umbrales: Umbrales
}

/** Whose round it is and how long it has been waiting, in a colour that is seen from across the kitchen. */
export function CabezaComanda({ comanda, lugar, umbrales }: CabezaComandaProps) {
  const estado = useEstadoTiempo(comanda, umbrales)
  // Rounded down, so 59 seconds read 0m and 119 read 1m. The colour is judged on the seconds and
  // can change between two minutes.
  const minutos = useCadaSegundo((ahora) => Math.floor(edad(comanda.created_at, ahora) / 60))
  const { titulo, numero, detalle } = tituloComanda(comanda)
  const { pagada, is_call_center } = comanda
  return (
    <header className={unirClases('px-3 pt-1 pb-1.5 font-semibold', COLORES[estado])}>
      <div className="flex items-center gap-1">
        <span className="min-w-6 rounded-md bg-black/25 px-0.5 text-center tabular-nums">{lugar}</span>
        <h2 className="min-w-0 flex-1 font-sans text-[1.2rem]/tight font-extrabold tracking-tight break-words">
          {titulo}
        </h2>
        <p className="text-[1.65rem]/8 font-extrabold tracking-tight tabular-nums">{minutos}m</p>
      </div>
      <div className="flex items-start gap-2 text-base/tight">
        <p className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2">
          {pagada && <span>Cobrada</span>}
          {is_call_center && (
            <span className="inline-flex items-center gap-1">
              <Phone aria-hidden className="size-4" />
              Call
            </span>
          )}
          {numero && (
            <span className="inline-flex items-center gap-1 tabular-nums">
              <ShoppingBag aria-hidden className="size-4" />
              {numero}
            </span>
          )}
          {detalle && <span className="min-w-0 break-words">{detalle}</span>}
        </p>
        <p className="whitespace-nowrap tabular-nums">{horaCorta(comanda.created_at)}</p>
      </div>
    </header>
  )
}
