/*
 * Draws drinks and their vessels as SVG strings, layered from back to front: shadow, vessel,
 * liquid, then rim and highlights. `vaso` computes its outline from a few measures, and `tarro`
 * and `caballito` reuse it with their own proportions. The stemmed glass, the mug and the bottle
 * are fixed outlines in which only the colours change, so they are resized by whoever places them.
 */
import { type Azar, caja, type Dibujo, disco, elipse, en, esparcir, forma, linea, repetir } from './trazo.ts'

/** Drinks, seen from a little above; the origin is the middle of the vessel. */

export interface Vaso {
  /**
   * Half the width at the rim, since the outline runs from -arriba to arriba. `abajo` is the same
   * at the base, whereas `alto` is the whole height.
   */
  readonly arriba: number
  readonly abajo: number
  readonly alto: number
  /** Where the drink ends, from the bottom: 0 to 1. */
  readonly nivel?: number
  readonly liquido: string
  /**
   * A second tone for the lowest 30 percent of the glass; without it that layer is skipped.
   */
  readonly fondo?: string
  readonly hielos?: number
  /** Salt or chilli on the rim. */
  readonly escarcha?: string
}

/**
 * The filter `suave` is referred to by id, so the SVG that receives this fragment has to define
 * it.
 */
const sombra = (ancho: number, y: number): Dibujo =>
  en(ancho * 0.22, y, elipse(ancho * 0.72, ancho * 0.2, '#000', 'opacity=".3" filter="url(#suave)"'))

/**
 * Both ends are elliptical arcs bulging downwards, as seen from above. Their 0.24 flattening is
 * the same as that of the surface and rim ellipses in `vaso`; changing one alone would make the
 * edges part.
 */
function cuerpo(arriba: number, abajo: number, desde: number, hasta: number): string {
  const [ra, rb] = [arriba * 0.24, abajo * 0.24]
  return `M${-arriba} ${desde}L${-abajo} ${hasta}A${abajo} ${rb} 0 0 0 ${abajo} ${hasta}L${arriba} ${desde}A${arriba} ${ra} 0 0 1 ${-arriba} ${desde}Z`
}

export function vaso(
  azar: Azar,
  { arriba, abajo, alto, nivel = 0.86, liquido, fondo, hielos = 3, escarcha }: Vaso,
): Dibujo {
  const [techo, piso] = [-alto / 2, alto / 2]
  // y grows downwards, so the level is subtracted from the floor: with `alto` 400 and `nivel` 0.86
  // the surface lies at 200 - 344 = -144.
  const superficie = piso - alto * nivel
  // Half the width of the glass at height y, going evenly from `abajo` at the floor to `arriba` at
  // the top. For 116 and 88 at y = -144 it gives 112, and the liquid takes 0.94 of that, about
  // 105.
  const ancho = (y: number) => abajo + ((piso - y) / alto) * (arriba - abajo)
  const radio = ancho(superficie) * 0.94
  const hundido = esparcir(azar, hielos, radio * 0.55, alto * 0.13).map(({ x, y }) =>
    en(
      x,
      superficie + alto * 0.2 + y,
      caja(radio * 0.55, radio * 0.55, 9, '#ffffff', 'opacity=".32"'),
      azar.entre(-30, 30),
    ),
  )
  // The liquid stops 10 units above the floor so that the glass shows as a thick base. Ice comes
  // before the surface ellipse and thus looks sunk. The rim is a thick stroke in the colour of
  // `escarcha`, or a thin translucent white one without it.
  return (
    sombra(abajo, piso) +
    forma(cuerpo(arriba, abajo, techo, piso), '#ffffff', 'opacity=".34"') +
    forma(cuerpo(radio, abajo * 0.9, superficie, piso - 10), liquido) +
    (fondo
      ? forma(
          cuerpo(ancho(piso - alto * 0.3) * 0.93, abajo * 0.9, piso - alto * 0.3, piso - 10),
          fondo,
          'opacity=".55"',
        )
      : '') +
    hundido.join('') +
    en(
      0,
      superficie,
      elipse(radio, radio * 0.24, liquido) + elipse(radio, radio * 0.24, '#ffffff', 'opacity=".3"'),
    ) +
    en(
      0,
      techo,
      elipse(
        arriba,
        arriba * 0.24,
        'none',
        `stroke="${escarcha ?? '#ffffff'}" stroke-width="${escarcha ? 15 : 5}" ${escarcha ? '' : 'opacity=".75"'}`,
      ),
    ) +
    linea(
      `M${-arriba * 0.72} ${techo + alto * 0.2}L${-abajo * 0.72} ${piso - alto * 0.14}`,
      '#ffffff',
      abajo * 0.11,
      'opacity=".42"',
    )
  )
}

export function popote(largo: number, color: string, giro = 14): Dibujo {
  // The origin is the lower end, and the straw turns about it.
  return en(0, 0, linea(`M0 0V${-largo}`, color, 15) + linea(`M-3 -8V${-largo}`, '#ffffff66', 4), giro)
}

export function copa(azar: Azar, liquido: string, escarcha: string): Dibujo {
  const taza =
    'M-150 -120C-146 -40 -70 -34 -52 14C-40 46 -16 52 0 52C16 52 40 46 52 14C70 -34 146 -40 150 -120'
  // The stem is painted before the bowl, whose glass covers the joint. The ice floats at y = -92,
  // next to the surface at -94.
  return (
    sombra(100, 206) +
    en(0, 206, elipse(88, 22, '#ffffff', 'opacity=".6"')) +
    linea('M0 50V200', '#ffffff', 15, 'opacity=".62"') +
    forma(`${taza}A150 34 0 0 1 -150 -120Z`, '#ffffff', 'opacity=".36"') +
    forma(
      'M-136 -94C-124 -42 -66 -34 -46 10C-36 38 -14 44 0 44C14 44 36 38 46 10C66 -34 124 -42 136 -94A136 28 0 0 1 -136 -94Z',
      liquido,
    ) +
    en(0, -94, elipse(136, 28, liquido) + elipse(136, 28, '#ffffff', 'opacity=".28"')) +
    esparcir(azar, 4, 82, 12)
      .map(({ x, y }) => en(x, y - 92, caja(36, 18, 7, '#ffffff', 'opacity=".5"'), azar.entre(-12, 12)))
      .join('') +
    en(0, -120, elipse(150, 34, 'none', `stroke="${escarcha}" stroke-width="16"`)) +
    linea('M-112 -74Q-92 -40 -64 -20', '#ffffff', 9, 'opacity=".5"')
  )
}

export function tarro(azar: Azar, liquido: string, espuma: string, escarcha: string): Dibujo {
  // The handle comes first so that the body hides its ends. Foam at -126 matches the liquid's
  // surface, 165 - 330 * 0.88 = -125.4, so a change to `alto` or `nivel` means moving it as well.
  return (
    linea('M118 -70C210 -80 210 90 108 84', '#ffffff', 30, 'opacity=".5"') +
    vaso(azar, { arriba: 122, abajo: 106, alto: 330, liquido, escarcha, hielos: 4, nivel: 0.88 }) +
    en(0, -126, elipse(112, 26, espuma))
  )
}

/** A clay mug, as coffee from the pot is served in. */
export function jarrito(liquido: string, barro = '#a9532f', raya = '#f0d2a0'): Dibujo {
  // The seven dots follow a parabola, from y = 21.6 at the ends to 45 in the middle, to stay
  // between the two sagging stripes.
  return (
    linea('M124 -40C206 -50 204 86 116 80', '#8d4325', 30) +
    sombra(120, 160) +
    forma(
      'M-130 -100C-160 20 -140 120 -96 158A100 24 0 0 0 96 158C140 120 160 20 130 -100A130 32 0 0 1 -130 -100Z',
      barro,
    ) +
    linea('M-146 4Q0 54 146 4', raya, 10) +
    linea('M-144 36Q0 88 144 36', raya, 5) +
    repetir(7, (i) => en(-108 + i * 36, 45 - 2.6 * (i - 3) ** 2, disco(6, raya))) +
    en(
      0,
      -100,
      elipse(130, 32, '#c46d43') + en(0, 3, elipse(114, 25, '#6d3018')) + en(0, 7, elipse(108, 20, liquido)),
    ) +
    linea('M-112 -60Q-128 10 -108 80', '#ffffff', 10, 'opacity=".22"')
  )
}

export interface Botella {
  readonly vidrio: string
  readonly etiqueta: string
  readonly emblema: string
  readonly tapa: string
}

export function botella({ vidrio, etiqueta, emblema, tapa }: Botella): Dibujo {
  // The body is 144 wide, the same as the label, which therefore reaches both edges.
  const perfil =
    'M-24 -236V-150C-24 -104 -72 -84 -72 -24V208Q-72 232 -46 234H46Q72 232 72 208V-24C72 -84 24 -104 24 -150V-236Z'
  return (
    sombra(84, 226) +
    forma(perfil, vidrio) +
    en(
      0,
      66,
      caja(144, 150, 0, etiqueta) +
        caja(144, 108, 0, '#00000012') +
        disco(42, emblema) +
        disco(30, etiqueta) +
        disco(19, emblema),
    ) +
    linea('M-52 -16V206', '#ffffff', 10, 'opacity=".34"') +
    linea('M-12 -220V-150', '#ffffff', 7, 'opacity=".34"') +
    en(0, -240, caja(60, 26, 8, tapa)) +
    en(
      0,
      -236,
      repetir(5, (i) => en(-22 + i * 11, 3, caja(4, 14, 2, '#00000026'))),
    )
  )
}

export const caballito = (azar: Azar, liquido: string): Dibujo =>
  vaso(azar, { arriba: 58, abajo: 44, alto: 170, liquido, hielos: 0, nivel: 0.8 })

export const canela = (largo: number): Dibujo =>
  linea(`M0 0V${-largo}`, '#8a4b23', 20) +
  linea(`M-3 0V${-largo}`, '#b06a38', 6) +
  linea(`M5 0V${-largo}`, '#5f2f13', 3)

/**
 * The pale band between 0.88 r and r is the glass wall, and the closing highlight runs along it at
 * 0.92 r.
 */
export const vasoDesdeArriba = (azar: Azar, r: number, liquido: string): Dibujo =>
  en(12, 20, disco(r, '#000', 'opacity=".3" filter="url(#suave)"')) +
  disco(r, '#ffffff', 'opacity=".55"') +
  disco(r * 0.88, liquido) +
  esparcir(azar, 4, r * 0.44)
    .map(({ x, y }) => en(x, y, caja(r * 0.46, r * 0.46, 9, '#ffffff', 'opacity=".36"'), azar.entre(0, 90)))
    .join('') +
  linea(
    `M${-r * 0.9} ${-r * 0.2}A${r * 0.92} ${r * 0.92} 0 0 1 ${-r * 0.3} ${-r * 0.87}`,
    '#ffffff',
    r * 0.05,
    'opacity=".8"',
  )
