/** Where something stands in the window, in pixels. */
export interface Caja {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

const ANCHO = 340
/** As high as a card gets. */
const ALTO = 190
const ORILLA = 12
const AIRE = 16
/** The least room that is left over where the card goes. */
const HOLGURA = 28

type LugarTarjeta = { readonly left: number; readonly width: number } & (
  | { readonly top: number }
  | { readonly bottom: number }
)

/** Puts the card below what it explains, else above it, else at the lower edge. */
export function ubicarTarjetaGuia(
  caja: Caja | null,
  { ancho, alto }: { readonly ancho: number; readonly alto: number },
): LugarTarjeta {
  const width = Math.min(ANCHO, ancho - 2 * ORILLA)
  if (!caja) return { left: (ancho - width) / 2, width, top: Math.max(AIRE, alto / 2 - ALTO / 2) }

  const left = entre(caja.left + caja.width / 2 - width / 2, ORILLA, ancho - width - ORILLA)
  const abajo = caja.top + caja.height
  const masBajo = alto - ALTO - ORILLA
  if (alto - abajo > ALTO + HOLGURA) return { left, width, top: entre(abajo + AIRE, ORILLA, masBajo) }
  const bottom = caja.top > ALTO + HOLGURA ? Math.min(alto - caja.top + AIRE, masBajo) : AIRE
  return { left, width, bottom: Math.max(bottom, ORILLA) }
}

/** In a window too small for both, the lower bound holds. */
function entre(valor: number, minimo: number, maximo: number): number {
  return Math.max(minimo, Math.min(valor, maximo))
}
