interface Recuadro {
  readonly top: number
  readonly right: number
  readonly bottom: number
  readonly left: number
}

/** Widest the card gets. */
const ANCHO_TARJETA = 340
/** The least room between the card and the window's edges. */
const MARGEN = 16
/** Room that the card needs below its top edge, whatever its text. */
const ALTO_TARJETA = 300

/** Where the card stands beside what it explains: to its right if it fits there, else below it, else above. */
export function ubicarTarjeta(
  objetivo: Recuadro,
  ventana: { readonly ancho: number; readonly alto: number },
): { left: number; top: number } {
  const alLado = objetivo.right + MARGEN
  if (alLado + ANCHO_TARJETA < ventana.ancho - MARGEN) {
    return { left: alLado, top: entre(objetivo.top - 24, MARGEN, ventana.alto - ALTO_TARJETA) }
  }
  const cabeAbajo = objetivo.bottom + 280 < ventana.alto
  return {
    left: entre(objetivo.right - ANCHO_TARJETA, MARGEN, ventana.ancho - ANCHO_TARJETA - MARGEN),
    top: cabeAbajo ? objetivo.bottom + 14 : Math.max(objetivo.top - 290, MARGEN),
  }
}

/** In a window too small for both, the lower bound holds: the card's beginning stays in sight. */
function entre(valor: number, minimo: number, maximo: number): number {
  return Math.max(minimo, Math.min(valor, maximo))
}
