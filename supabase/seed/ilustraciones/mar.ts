/*
 * Draws sushi, noodles, skewers and sweets as SVG fragments centred on the origin, ready to be
 * placed by a caller. Most begin with a translucent shadow shifted down and to the right, then add
 * body, colour and highlights, since later shapes cover earlier ones. rolloLargo takes its topping
 * as a function, and the toppings defined after it share that signature. Irregular shapes use the
 * Azar passed in, so the order of calls influences the result.
 */
import { ajonjoli, picado } from './guarniciones.ts'
import {
  type Azar,
  caja,
  type Dibujo,
  disco,
  elipse,
  en,
  forma,
  linea,
  mancha,
  repetir,
  rueda,
} from './trazo.ts'

/** What comes from the sushi bar and the wok, centred on the origin. */

const alga = '#233a33'
/**
 * Shared by rolls, nigiri and plain rice, so they keep one tone.
 */
const arroz = '#fdf9ef'

export interface Corte {
  /** Colours of what lies in the middle. */
  readonly relleno: readonly string[]
  /**
   * Besides the rim, this decides the layers inside: with 'alga' the rice reaches the edge, with
   * the others a seaweed ring lies within the rice.
   */
  readonly afuera: 'arroz' | 'alga' | 'empanizado' | 'masago' | 'ajonjoli'
}

/** The cut face of a roll. */
export function corte(azar: Azar, r: number, { relleno, afuera }: Corte): Dibujo {
  // All five rims are built on each call and one is used. Three of them pass azar to mancha
  // whatever afuera says, so adding or moving such an entry can alter everything drawn after it
  // with the same azar.
  const orilla: Record<Corte['afuera'], Dibujo> = {
    arroz: forma(mancha(azar, r, r, 0.025, 14), arroz),
    alga: disco(r, alga),
    empanizado:
      forma(mancha(azar, r * 1.05, r * 1.05, 0.05, 18), '#d8913c') +
      forma(mancha(azar, r * 0.95, r * 0.95, 0.03, 14), arroz),
    masago:
      disco(r, '#ee7a2b') + rueda(22, r * 0.94, () => disco(r * 0.07, '#f9a45a')) + disco(r * 0.87, arroz),
    ajonjoli:
      forma(mancha(azar, r, r, 0.025, 14), arroz) +
      rueda(16, r * 0.92, (i) => elipse(r * 0.075, r * 0.045, i % 3 ? '#e3b968' : '#2b2b2b')),
  }
  const centro = relleno
    .map((color, i) => {
      // Shares the full turn among the fillings: three colours stand at 0, 120 and 240 degrees.
      // The inner en moves the piece 0.2r off the centre and the outer one turns it about the
      // origin, so the nesting can't be swapped. A single filling stays slightly above the centre,
      // and an empty list draws none.
      const giro = (360 / relleno.length) * i
      return en(
        0,
        0,
        en(
          0,
          -r * 0.2,
          caja(r * 0.42, r * 0.36, r * 0.12, color) +
            en(0, -r * 0.08, caja(r * 0.26, r * 0.08, r * 0.04, '#ffffff4d')),
        ),
        giro,
      )
    })
    .join('')
  // For the four rims other than 'alga', seaweed at 0.7r under rice at 0.6r leaves a ring 0.1r
  // thick. With 'alga' the rim disc is the seaweed itself, rice covers it up to 0.88r, and a
  // darker core of 0.5r goes under the filling.
  return (
    en(4, 9, disco(r * 1.02, '#00000038')) +
    orilla[afuera] +
    disco(r * (afuera === 'alga' ? 0.88 : 0.7), afuera === 'alga' ? arroz : alga) +
    disco(r * (afuera === 'alga' ? 0.5 : 0.6), afuera === 'alga' ? '#f1ead8' : arroz) +
    centro
  )
}

/** A sliced roll under its topping, lying along x. */
export function rolloLargo(
  azar: Azar,
  piezas: number,
  cubierta: (azar: Azar, ancho: number, alto: number) => Dibujo,
): Dibujo {
  // The size of a slice is fixed, so the roll grows in length with the number of pieces and
  // toppings receive 58 by 122.
  const [ancho, alto] = [58, 122]
  return repetir(piezas, (i) => {
    // Centres the row with gaps of 3: four pieces stand at -91.5, -30.5, 30.5 and 91.5.
    const x = (i - (piezas - 1) / 2) * (ancho + 3)
    return en(
      x,
      0,
      en(4, 12, caja(ancho, alto, 22, '#00000038')) +
        caja(ancho, alto, 22, arroz) +
        linea(`M${-ancho / 2 + 5} ${alto * 0.36}H${ancho / 2 - 5}`, '#e6dcc4', 4) +
        cubierta(azar, ancho, alto),
    )
  })
}

/**
 * The slice covers 0.84 of the height, so on a piece of 122 nearly 10 of rice stay bare at either
 * end. Each f places one vein as a fraction of the height.
 */
const lamina = (ancho: number, alto: number, color: string, veta: string): Dibujo =>
  caja(ancho - 2, alto * 0.84, 20, color) +
  [-0.24, -0.02, 0.2]
    .map((f) =>
      linea(
        `M${-ancho * 0.36} ${alto * (f + 0.06)}Q0 ${alto * (f - 0.07)} ${ancho * 0.36} ${alto * (f + 0.02)}`,
        veta,
        5,
      ),
    )
    .join('')

/**
 * Takes an Azar it doesn't use, to fit the topping signature of rolloLargo.
 */
export const deSalmon = (_: Azar, ancho: number, alto: number): Dibujo =>
  lamina(ancho, alto, '#f4814f', '#fbc19d')
export const deAtun = (_: Azar, ancho: number, alto: number): Dibujo =>
  lamina(ancho, alto, '#b92f3d', '#d96a70')
export const deAguacate = (_: Azar, ancho: number, alto: number): Dibujo =>
  caja(ancho - 2, alto * 0.84, 20, '#7fa53d') +
  caja(ancho - 10, alto * 0.7, 16, '#b5d067') +
  en(0, alto * 0.06, caja(ancho - 22, alto * 0.46, 14, '#dfe48f'))
export const deMango = (_: Azar, ancho: number, alto: number): Dibujo =>
  lamina(ancho, alto, '#f5b32e', '#fbd579')
/**
 * The cheese blob is about 0.52 of the width to each side, a little past the rice's half, so it
 * seems to melt over the edge. The scorched spots are kept to a smaller area around the middle.
 */
export const gratinado = (azar: Azar, ancho: number, alto: number): Dibujo =>
  forma(mancha(azar, ancho * 0.52, alto * 0.42, 0.08, 10), '#f3b659') +
  picado(azar, 5, ancho * 0.34, alto * 0.3, () =>
    forma(mancha(azar, 9, 6, 0.25, 6), '#b9642a', 'opacity=".75"'),
  )

/**
 * The fish reaches 0.52 of the length to either side and the rice 0.48, so the fish hangs over
 * both ends.
 */
export function nigiri(largo: number, color: string, veta: string): Dibujo {
  const alto = largo * 0.42
  return (
    en(5, 12, caja(largo, alto, alto * 0.48, '#00000038')) +
    caja(largo * 0.96, alto, alto * 0.48, arroz) +
    en(
      0,
      -alto * 0.06,
      forma(
        `M${-largo * 0.52} ${-alto * 0.12}Q0 ${-alto * 0.66} ${largo * 0.52} ${-alto * 0.12}Q${largo * 0.56} ${alto * 0.3} ${largo * 0.46} ${alto * 0.34}Q0 ${alto * 0.16} ${-largo * 0.46} ${alto * 0.34}Q${-largo * 0.56} ${alto * 0.3} ${-largo * 0.52} ${-alto * 0.12}Z`,
        color,
      ),
    ) +
    repetir(5, (i) =>
      linea(
        `M${-largo * 0.36 + i * largo * 0.17} ${-alto * 0.3}q${largo * 0.05} ${alto * 0.2} ${largo * 0.02} ${alto * 0.44}`,
        veta,
        largo * 0.022,
      ),
    )
  )
}

export function sashimi(ancho: number, color: string, veta: string): Dibujo {
  const alto = ancho * 0.62
  return (
    en(3, 7, caja(ancho, alto, ancho * 0.16, '#00000030')) +
    caja(ancho, alto, ancho * 0.16, color) +
    [-0.28, 0, 0.28]
      .map((f) =>
        linea(
          `M${-ancho * 0.34} ${alto * f}Q0 ${alto * (f - 0.16)} ${ancho * 0.34} ${alto * f}`,
          veta,
          ancho * 0.04,
        ),
      )
      .join('')
  )
}

export function gyoza(r: number): Dibujo {
  // k narrows the shape and flattens its curves, but the corners stay at 0.2r in height. The inner
  // browning thus needs its own shift down to sit on the belly.
  const luna = (k: number) =>
    `M${-r * k} ${r * 0.2}C${-r * 0.9 * k} ${-r * 0.86 * k} ${r * 0.9 * k} ${-r * 0.86 * k} ${r * k} ${r * 0.2}Q0 ${r * 0.56 * k} ${-r * k} ${r * 0.2}Z`
  return (
    en(5, 12, forma(luna(1), '#00000033')) +
    forma(luna(1), '#f0d5a0') +
    en(0, r * 0.12, forma(luna(0.78), '#dba455')) +
    en(0, r * 0.2, forma(luna(0.5), '#b9762f', 'opacity=".55"')) +
    repetir(7, (i) => {
      // Seven pleats from -0.66r to 0.66r. Their tops follow a parabola just under the upper edge:
      // -0.5r in the middle and about -0.27r at the outermost.
      const x = (-0.66 + i * 0.22) * r
      const y = -r * (0.5 - 0.52 * (x / r) ** 2)
      return linea(`M${x} ${y}q${r * 0.04} ${r * 0.12} 0 ${r * 0.24}`, '#c99a56', r * 0.055)
    })
  )
}

export function edamame(largo: number): Dibujo {
  return (
    forma(
      `M${-largo / 2} 0C${-largo * 0.3} ${-largo * 0.26} ${largo * 0.3} ${-largo * 0.26} ${largo / 2} ${-largo * 0.04}C${largo * 0.3} ${largo * 0.2} ${-largo * 0.3} ${largo * 0.2} ${-largo / 2} 0Z`,
      '#6d9c3c',
    ) +
    [-0.22, 0, 0.22]
      .map((f) =>
        en(
          largo * f,
          -largo * 0.015,
          elipse(largo * 0.1, largo * 0.115, '#92bf56') +
            en(-2, -3, elipse(largo * 0.04, largo * 0.03, '#c5e08d')),
        ),
      )
      .join('')
  )
}

export function fideos(azar: Azar, r: number, color: string, sombra: string): Dibujo {
  // Called twice, for the noodles and for their thin highlights. Each call draws new wave heights
  // from azar, so the highlights don't run exactly along the noodles.
  const madeja = (tono: string, grueso: number) =>
    repetir(13, (i) => {
      // Thirteen strands split the diameter into 14 steps, so none falls on the rim where its
      // length would be zero. For r = 70 the first lies at y = -60.
      const y = -r + (i + 1) * ((r * 2) / 14)
      // Half the chord of the circle at this height, shortened to 0.94 to stay inside the bowl:
      // about 34 for r = 70 and y = -60. Math.max keeps the root from a negative number.
      const x = Math.sqrt(Math.max(0, r * r - y * y)) * 0.94
      const ola = azar.entre(8, 20)
      return linea(`M${-x} ${y}Q${-x / 2} ${y - ola} 0 ${y}T${x} ${y}`, tono, grueso)
    })
  return disco(r, sombra) + en(0, 0, madeja(color, r * 0.075), 24) + en(0, 0, madeja('#fff2c9', r * 0.02), 24)
}

export function huevoCocido(r: number): Dibujo {
  return (
    en(3, 7, elipse(r, r * 0.8, '#00000030')) +
    elipse(r, r * 0.8, '#f6e6c8') +
    elipse(r * 0.9, r * 0.7, '#fffdf6') +
    elipse(r * 0.48, r * 0.42, '#f0942b') +
    en(-r * 0.1, -r * 0.12, elipse(r * 0.18, r * 0.1, '#ffc878'))
  )
}

/**
 * Twelve small discs form the scalloped edge, reaching 1.06r, and the large disc fills the space
 * between them before the spiral goes on top.
 */
export const naruto = (r: number): Dibujo =>
  rueda(12, r * 0.86, () => disco(r * 0.2, '#fffaf2')) +
  disco(r * 0.88, '#fffaf2') +
  linea(
    `M${r * 0.1} 0A${r * 0.2} ${r * 0.2} 0 1 0 ${-r * 0.1} ${r * 0.2}A${r * 0.42} ${r * 0.42} 0 0 0 ${r * 0.42} ${-r * 0.2}`,
    '#e8698a',
    r * 0.15,
  )

export const arrozBlanco = (azar: Azar, r: number): Dibujo =>
  forma(mancha(azar, r, r, 0.03, 12), arroz) +
  picado(azar, 26, r * 0.86, r * 0.86, () => elipse(8, 3.4, '#ece3cf'))

/**
 * Two scatterings, 16 pale seeds and 8 dark ones, the dark on top.
 */
export const conAjonjoli = (azar: Azar, rx: number, ry: number): Dibujo =>
  ajonjoli(azar, 16, rx, ry, '#fdf3d3') + ajonjoli(azar, 8, rx, ry, '#2b2b2b')

export function brocheta(azar: Azar, bolas: number, color: string, luz: string): Dibujo {
  // Less than the 92 a ball measures, so neighbours overlap by about 8 and look threaded tightly.
  const paso = 84
  // Centres the balls: three stand at -84, 0 and 84. The stick then runs from -154 to 204, longer
  // on the right as a handle.
  const inicio = -((bolas - 1) * paso) / 2
  return (
    linea(`M${inicio - 70} 0H${-inicio + 120}`, '#d9b77c', 9) +
    repetir(bolas, (i) =>
      en(
        inicio + i * paso,
        0,
        en(5, 11, disco(46, '#00000033')) +
          forma(mancha(azar, 46, 46, 0.05, 16), color) +
          picado(azar, 9, 36, 36, () => forma(mancha(azar, 7, 5, 0.3, 6), luz)),
      ),
    )
  )
}

export const mochi = (r: number, color: string, luz: string): Dibujo =>
  en(6, 13, elipse(r, r * 0.92, '#00000033')) +
  elipse(r, r * 0.92, color) +
  en(-r * 0.26, -r * 0.3, elipse(r * 0.42, r * 0.26, luz)) +
  en(0, r * 0.1, elipse(r * 0.7, r * 0.5, '#ffffff', 'opacity=".16"'))
