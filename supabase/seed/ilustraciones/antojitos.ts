/*
 * Builds griddle dishes as SVG fragments in strings, joined with `+` so that whatever comes later
 * is painted over what came before. Shadows therefore come first and garnishes last. y grows
 * downwards, as in SVG, so negative values lie towards the top. `tortilla` and `guiso` are the
 * base layers that `taco` stacks, while the folded and quartered shapes lay their filling along an
 * edge instead. Irregular outlines, positions and colours come from the `Azar` that the caller
 * passes in.
 */
import { ajonjoli, picado } from './guarniciones.ts'
import {
  type Azar,
  type Dibujo,
  disco,
  elipse,
  en,
  esparcir,
  forma,
  linea,
  mancha,
  repetir,
  rueda,
} from './trazo.ts'

/** What comes off the griddle, seen from above and centred on the origin. */

export type Masa = 'maiz' | 'azul' | 'harina'

/**
 * `base` paints the rim, `centro` the paler inside and `tostado` the scorched spots. The Record
 * type makes the compiler ask for tones whenever a new dough is added to `Masa`.
 */
const tonos: Record<Masa, { base: string; centro: string; tostado: string }> = {
  maiz: { base: '#e9b75f', centro: '#f3cd80', tostado: '#b9772f' },
  azul: { base: '#5b5a7e', centro: '#716f96', tostado: '#3d3c5c' },
  harina: { base: '#ecd6ae', centro: '#f8ead0', tostado: '#c28e55' },
}

/**
 * The inner disc has 0.88 of the radius, which leaves a rim of `base` showing: about 14 units wide
 * for r = 116. The spots are spread over 0.84 of it, so they gather on the paler part.
 */
export function tortilla(azar: Azar, r: number, masa: Masa = 'maiz'): Dibujo {
  const { base, centro, tostado } = tonos[masa]
  return (
    en(5, 9, forma(mancha(azar, r, r, 0.02, 12), '#00000030')) +
    forma(mancha(azar, r, r, 0.025, 12), base) +
    forma(mancha(azar, r * 0.88, r * 0.88, 0.03, 12), centro) +
    picado(azar, 7, r * 0.84, r * 0.84, () =>
      forma(mancha(azar, r * azar.entre(0.05, 0.11), r * 0.05, 0.25, 7), tostado, 'opacity=".55"'),
    )
  )
}

export interface Relleno {
  /** The darkest colour lies underneath and closes the gaps. */
  readonly fondo: string
  /**
   * The tuple type demands at least one colour, so `elegir` is not handed an empty list.
   */
  readonly trozos: readonly [string, ...string[]]
  /**
   * Piece size, which must be above zero because `guiso` divides by its square. Left out, it is 15
   * there and 16 along a folded edge.
   */
  readonly tamano?: number
}

export function guiso(azar: Azar, rx: number, ry: number, { fondo, trozos, tamano = 15 }: Relleno): Dibujo {
  // Keeps the cover even whatever the size of the pieces: their number grows with the area and
  // falls with the square of `tamano`. A taco of r = 116 has rx 60.3 and ry 92.8, so 5598 * 2.1 /
  // 225 gives 52 pieces.
  const cuantos = Math.round((rx * ry * 2.1) / tamano ** 2)
  return (
    en(3, 5, forma(mancha(azar, rx, ry, 0.08), '#00000028')) +
    forma(mancha(azar, rx, ry, 0.1), fondo) +
    esparcir(azar, cuantos, rx * 0.86, ry * 0.82)
      .map(({ x, y }) => {
        const trozo = forma(
          mancha(azar, tamano * azar.entre(0.8, 1.2), tamano * 0.68, 0.2, 6),
          azar.elegir(trozos),
        )
        // The highlight sits inside the same group as its piece, so both are moved and turned
        // together.
        return en(
          x,
          y,
          trozo + en(-2, -3, elipse(tamano * 0.4, tamano * 0.16, '#ffffff33')),
          azar.entre(-60, 60),
        )
      })
      .join('')
  )
}

/** An open taco: its edges rise a little on both sides of the filling. */
export function taco(azar: Azar, r: number, masa: Masa, relleno: Relleno, encima: Dibujo): Dibujo {
  const { base } = tonos[masa]
  // `lado` is -1 or 1 and mirrors a crescent whose tips match the height and width of the filling.
  // With r = 100 the tips are at x = 52, and halfway down it spans x = 68 to 82.
  const ala = (lado: number) =>
    forma(
      `M${lado * r * 0.52} ${-r * 0.8}Q${lado * r * 1.12} 0 ${lado * r * 0.52} ${r * 0.8}Q${lado * r * 0.84} 0 ${lado * r * 0.52} ${-r * 0.8}Z`,
      base,
      'opacity=".75"',
    )
  // The wings go over the filling so that they cover its sides; `encima` goes last and stays in
  // full view.
  return tortilla(azar, r, masa) + guiso(azar, r * 0.52, r * 0.8, relleno) + ala(-1) + ala(1) + encima
}

/** A folded tortilla with its filling at the open edge. */
export function doblada(azar: Azar, r: number, masa: Masa, relleno: Relleno, encima: Dibujo = ''): Dibujo {
  const { base, centro, tostado } = tonos[masa]
  // An arch from -r * k to r * k, closed by a shallow curve below. `k` shrinks the arch, but the
  // dip of that curve depends on r alone.
  const media = (k: number) =>
    `M${-r * k} 0A${r * k} ${r * k * 0.92} 0 0 1 ${r * k} 0Q0 ${r * 0.1} ${-r * k} 0Z`
  // Order makes the fold: back half, filling, `encima`, and then the front half, which hides the
  // lower part of both. Painted any later, the filling would seem to lie on top of the tortilla.
  return (
    en(6, 12, forma(media(1.02), '#00000030')) +
    en(0, 6, forma(media(1), tonos[masa].tostado, 'opacity=".8"')) +
    en(0, -r * 0.06, guisoEnBorde(azar, r, relleno)) +
    encima +
    en(0, 10, forma(media(0.96), base) + en(0, -4, forma(media(0.86), centro))) +
    esparcir(azar, 5, r * 0.6, r * 0.22)
      .map(({ x, y }) =>
        en(x, y - r * 0.38, forma(mancha(azar, r * 0.12, r * 0.07, 0.2, 7), tostado, 'opacity=".6"')),
      )
      .join('')
  )
}

function guisoEnBorde(azar: Azar, r: number, { fondo, trozos, tamano = 16 }: Relleno): Dibujo {
  return repetir(15, (i) => {
    // Angles run from 188 to 351.8 degrees, where the sine is negative or nearly zero, so the 15
    // pieces follow the upper edge. Pieces 3, 7 and 11 take the dark `fondo`.
    const angulo = ((188 + i * 11.7) * Math.PI) / 180
    const pieza = forma(mancha(azar, tamano, tamano * 0.8, 0.2, 7), i % 4 === 3 ? fondo : azar.elegir(trozos))
    return en(Math.cos(angulo) * r * 0.98, Math.sin(angulo) * r * 0.9, pieza, azar.entre(0, 180))
  })
}

export function totopo(azar: Azar, lado: number, masa: Masa = 'maiz'): Dibujo {
  const { base, centro } = tonos[masa]
  const triangulo = (k: number) =>
    `M0 ${-lado * 0.6 * k}Q${lado * 0.36 * k} 0 ${lado * 0.56 * k} ${lado * 0.42 * k}Q0 ${lado * 0.52 * k} ${-lado * 0.56 * k} ${lado * 0.42 * k}Q${-lado * 0.3 * k} 0 0 ${-lado * 0.6 * k}Z`
  return (
    en(3, 5, forma(triangulo(1), '#00000026')) +
    forma(triangulo(1), base) +
    forma(triangulo(0.78), centro) +
    picado(azar, 3, lado * 0.2, lado * 0.2, () => disco(lado * 0.035, '#c98a3c'))
  )
}

/** A roll in sauce, lying along x. */
export function enchilada(largo: number, alto: number, salsa: string, brillo: string): Dibujo {
  // The body's control points stand at 0.7 of `alto`, but a cubic curve reaches only three
  // quarters of that: for 122 it rises 64 units, a little more than the shadow's 61.
  return (
    en(4, 10, elipse(largo / 2, alto / 2, '#00000030')) +
    forma(
      `M${-largo / 2} 0C${-largo / 2} ${-alto * 0.7} ${largo / 2} ${-alto * 0.7} ${largo / 2} 0C${largo / 2} ${alto * 0.7} ${-largo / 2} ${alto * 0.7} ${-largo / 2} 0Z`,
      salsa,
    ) +
    linea(
      `M${-largo * 0.36} ${-alto * 0.22}Q0 ${-alto * 0.42} ${largo * 0.3} ${-alto * 0.24}`,
      brillo,
      alto * 0.09,
    )
  )
}

export function sope(azar: Azar, r: number, capas: Dibujo): Dibujo {
  // `capas` should fit the floor, 0.78 of r: with r = 114 that is about 89.
  return (
    en(5, 10, disco(r, '#00000030')) +
    forma(mancha(azar, r, r, 0.03, 12), '#d99f4a') +
    rueda(16, r * 0.9, () => elipse(r * 0.1, r * 0.07, '#edbe6f')) +
    disco(r * 0.78, '#c98c3c') +
    capas
  )
}

export function churro(azar: Azar, largo: number): Dibujo {
  const grueso = largo * 0.13
  return (
    linea(`M${-largo / 2 + 6} 10H${largo / 2 + 6}`, '#00000028', grueso) +
    linea(`M${-largo / 2} 0H${largo / 2}`, '#b86f2c', grueso) +
    linea(`M${-largo / 2} ${-grueso * 0.22}H${largo / 2}`, '#d8924a', grueso * 0.24) +
    linea(`M${-largo / 2} ${grueso * 0.2}H${largo / 2}`, '#9a5820', grueso * 0.1) +
    ajonjoli(azar, 16, largo * 0.48, grueso * 0.36, '#fff4dc')
  )
}

export function trozoDePina(r: number): Dibujo {
  return (
    forma(`M0 ${-r}L${r * 0.9} ${r * 0.7}Q0 ${r * 1.05} ${-r * 0.9} ${r * 0.7}Z`, '#f2b632') +
    linea(
      `M0 ${-r * 0.5}V${r * 0.5}M${-r * 0.4} ${r * 0.1}V${r * 0.6}M${r * 0.4} ${r * 0.1}V${r * 0.6}`,
      '#d9922056',
      r * 0.14,
    )
  )
}

/** A quarter of two flour tortillas with cheese and meat between them, its round side up. */
export function cuartoDeGringa(azar: Azar, r: number, relleno: Relleno): Dibujo {
  const { base, centro, tostado } = tonos.harina
  // How far a straight side of length r reaches along each axis at 45 degrees: 212 gives about
  // 150.
  const lado = r * Math.SQRT1_2
  const cuarto = (k: number) =>
    `M0 0L${-lado * k} ${-lado * k}A${r * k} ${r * k} 0 0 1 ${lado * k} ${-lado * k}Z`
  // `mano` chooses the left or right side. The pieces go from 1/12 to 11/12 of the way along it,
  // short of both ends, and pieces 0, 3 and 6 are cheese.
  const orilla = (mano: number) =>
    repetir(8, (i) => {
      const pieza = forma(mancha(azar, 17, 13, 0.2, 7), i % 3 ? azar.elegir(relleno.trozos) : '#f8df97')
      const avance = (lado * (i + 0.7)) / 8.4
      return en(mano * avance, -avance, pieza)
    })
  return (
    en(4, 10, forma(cuarto(1), '#00000030')) +
    orilla(-1) +
    orilla(1) +
    en(0, -18, forma(cuarto(0.96), base) + en(0, -12, forma(cuarto(0.86), centro))) +
    esparcir(azar, 7, r * 0.34, r * 0.3)
      .map(({ x, y }) =>
        en(
          x,
          y - r * 0.64,
          forma(mancha(azar, r * 0.08, r * 0.05, 0.25, 7), tostado, 'opacity=".65"'),
          azar.entre(0, 90),
        ),
      )
      .join('')
  )
}
