/*
 * Paints plates, bowls, boards and table things as stacks of flat shapes, from the shadow at the
 * bottom to the highlight or grain on top. Inner measures are mostly shares of the given size, so
 * a piece keeps its proportions when it grows. Food is joined after the piece by the caller,
 * except in `tazon` and `cazuela`, which take it as an argument to lay the gleam of the rim over
 * it. The soft shadows name a filter with the id `suave`, which the document around the drawing
 * must define.
 */
import { caja, type Dibujo, disco, elipse, en, forma, linea, repetir, rueda } from './trazo.ts'

/** What the food stands on, seen from above and centred on the origin. */

const sombra = (rx: number, ry: number): Dibujo =>
  en(14, 24, elipse(rx, ry, '#000', 'opacity=".3" filter="url(#suave)"'))

export interface Loza {
  readonly borde: string
  readonly fondo: string
  readonly adorno?: string
}

export function plato(r: number, { borde, fondo, adorno }: Loza): Dibujo {
  return (
    sombra(r, r) +
    disco(r, borde) +
    (adorno
      ? rueda(28, r * 0.9, (i) =>
          i % 2 ? disco(r * 0.022, adorno) : caja(r * 0.035, r * 0.085, r * 0.017, adorno),
        )
      : '') +
    disco(r * 0.79, '#00000016') +
    en(0, -2, disco(r * 0.775, fondo)) +
    linea(
      `M${-r * 0.93} ${-r * 0.2}A${r * 0.95} ${r * 0.95} 0 0 1 ${-r * 0.35} ${-r * 0.88}`,
      '#ffffff66',
      r * 0.025,
    )
  )
}

/** A deep bowl: rim, wall in shade, and what it holds up to. */
export function tazon(r: number, borde: string, interior: string, contenido: Dibujo): Dibujo {
  // Nothing clips the contents, so callers must keep them within about 0.84 of the radius, 235 for
  // a bowl of 280. The shade sits slightly low, so a round filling of that size leaves a dark
  // sliver at the bottom.
  return (
    sombra(r, r) +
    disco(r, borde) +
    disco(r * 0.9, interior) +
    en(0, r * 0.02, disco(r * 0.84, '#00000030')) +
    contenido +
    linea(
      `M${-r * 0.92} ${-r * 0.24}A${r * 0.95} ${r * 0.95} 0 0 1 ${-r * 0.4} ${-r * 0.86}`,
      '#ffffff5c',
      r * 0.028,
    )
  )
}

/** A clay pot with two ears. */
export function cazuela(r: number, contenido: Dibujo, barro = '#a9532f'): Dibujo {
  const oreja = (lado: number) =>
    en(lado * r * 1.03, 0, elipse(r * 0.17, r * 0.26, barro) + elipse(r * 0.07, r * 0.14, '#00000038'))
  // The ears come first so that the pot covers their inner part: they span 0.86 to 1.2 of the
  // radius, and only what lies beyond 1 sticks out.
  return oreja(-1) + oreja(1) + tazon(r, barro, '#7d3a20', contenido)
}

export function tabla(ancho: number, alto: number, madera = '#b97a45', veta = '#a2673a'): Dibujo {
  const vetas = repetir(5, (i) => {
    // Five grains on the sixths of the height, so none falls on an edge: a board 600 high has them
    // at -200, -100, 0, 100 and 200.
    const y = -alto / 2 + (alto / 6) * (i + 1)
    const ola = (i % 2 ? 1 : -1) * alto * 0.035
    // T mirrors the control point of the first half, so the grain bends one way and then the
    // other.
    return linea(
      `M${-ancho * 0.46} ${y}Q${-ancho * 0.15} ${y + ola} ${ancho * 0.1} ${y}T${ancho * 0.46} ${y}`,
      veta,
      3,
    )
  })
  return (
    en(12, 22, caja(ancho, alto, 34, '#000', 'opacity=".3" filter="url(#suave)"')) +
    en(0, 7, caja(ancho, alto, 34, '#00000030')) +
    caja(ancho, alto, 34, madera) +
    vetas
  )
}

export function pizarra(ancho: number, alto: number, color = '#2f3a40'): Dibujo {
  return (
    en(12, 20, caja(ancho, alto, 12, '#000', 'opacity=".35" filter="url(#suave)"')) +
    caja(ancho, alto, 12, color) +
    linea(`M${-ancho * 0.46} ${-alto * 0.43}H${ancho * 0.3}`, '#ffffff1f', 4) +
    linea(`M${-ancho * 0.2} ${alto * 0.43}H${ancho * 0.46}`, '#00000030', 4)
  )
}

/** Greaseproof paper with a checked border, as street food comes on. */
export function papel(ancho: number, alto: number, color = '#f7ead2', cuadro = '#d9573a'): Dibujo {
  const cuadros = (y: number) =>
    repetir(Math.floor(ancho / 36), (i) =>
      en(-ancho / 2 + 27 + i * 36, y + (i % 2 ? 9 : -9), caja(18, 18, 0, cuadro, 'opacity=".8"')),
    )
  return (
    en(10, 16, caja(ancho, alto, 8, '#000', 'opacity=".25" filter="url(#suave)"')) +
    caja(ancho, alto, 8, color) +
    cuadros(-alto / 2 + 20) +
    cuadros(alto / 2 - 20)
  )
}

export function servilleta(lado: number, color: string, raya: string): Dibujo {
  return (
    en(8, 12, caja(lado, lado, 6, '#000', 'opacity=".18" filter="url(#suave)"')) +
    caja(lado, lado, 6, color) +
    [-0.4, -0.32, 0.32, 0.4]
      .map((f) => linea(`M${-lado / 2} ${lado * f}H${lado / 2}`, raya, lado * 0.022))
      .join('')
  )
}

export function palillos(largo: number, color = '#a5482d'): Dibujo {
  const palo = (y: number, giro: number) =>
    en(
      0,
      y,
      forma(`M${-largo / 2} -5L${largo / 2} -2.4V2.4L${-largo / 2} 5Z`, color) +
        en(-largo * 0.36, 0, caja(largo * 0.05, 9, 0, '#f2d9a0')),
      giro,
    )
  // The shadow is a stick whose colours are swapped in its finished text. The pale band turns
  // fully transparent, as a second grey over the first would show as a darker patch. A further
  // colour in `palo` would need a swap of its own.
  return (
    en(6, 12, palo(-10, 0).replaceAll(color, '#00000026').replaceAll('#f2d9a0', '#00000000')) +
    palo(-10, -1) +
    palo(10, 1.5)
  )
}
