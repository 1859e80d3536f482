/*
 * Composes the emblem and lettered name of each house into whole SVG documents. A Marca holds two
 * functions that take the version, so colours and outlines are chosen while drawing. logotipo sets
 * emblem and name side by side, using the size that the name reports, and icono puts the emblem
 * alone on a coloured square. The emblems are drawn around the origin, the names from their upper
 * left corner, and the two are placed accordingly.
 */
import { type Rotulo, rotulo } from './letras.ts'
import { caja, type Dibujo, disco, elipse, en, forma, linea, rueda } from './trazo.ts'

/** How the two houses sign: a mark, and the mark with the name. */

/** On light ground, on dark ground, or in black alone, as a ticket is printed. */
export type Version = 'clara' | 'oscura' | 'ticket'

export interface Marca {
  readonly fondoDelIcono: string
  /** Within a circle of radius 100. */
  readonly emblema: (version: Version) => Dibujo
  /**
   * The size returned must match the drawing, as logotipo derives the sheet's width and the
   * vertical centring from it.
   */
  readonly nombre: (version: Version) => Rotulo
}

/** A bull whose horns are two chillies. */
function toro(version: Version): Dibujo {
  // The ticket keeps to black and white, so the face and muzzle lose their colour and get a black
  // outline 8 wide, which the other versions set to 0.
  const [cara, hocico, trazo, chile, rabo] =
    version === 'ticket'
      ? ['#fff', '#fff', '#000', '#000', '#000']
      : ['#e9b45c', '#f7dda2', '#2a1a10', '#c8361f', '#5c8f3c']
  // Drawn for the right side; a lado of -1 mirrors it across the vertical axis.
  const cuerno = (lado: number) =>
    `<g transform="scale(${lado} 1)">${forma('M14 -46C52 -34 74 -52 78 -98C106 -62 92 -2 16 -8Z', chile)}${linea('M34 -27C60 -27 78 -42 84 -66', '#ffffff', 5, `opacity="${version === 'ticket' ? 0 : 0.35}"`)}</g>`
  const oreja = (lado: number) =>
    en(lado * 62, 8, elipse(26, 12, version === 'ticket' ? trazo : '#a9653a'), lado * 20)
  // Ears and horns come before the face, which covers their roots.
  return (
    oreja(-1) +
    oreja(1) +
    cuerno(-1) +
    cuerno(1) +
    forma(
      'M-46 -30Q0 -52 46 -30Q52 14 36 56Q0 72 -36 56Q-52 14 -46 -30Z',
      cara,
      `stroke="${trazo}" stroke-width="${version === 'ticket' ? 8 : 0}"`,
    ) +
    en(0, -34, elipse(17, 11, rabo)) +
    en(0, 62, elipse(46, 30, hocico, `stroke="${trazo}" stroke-width="${version === 'ticket' ? 8 : 0}"`)) +
    [-1, 1]
      .map(
        (lado) => en(lado * 24, 6, elipse(6.5, 9, trazo)) + en(lado * 18, 56, elipse(6, 8, trazo), lado * 24),
      )
      .join('') +
    linea('M-13 74Q0 104 13 74', version === 'ticket' ? '#000' : '#c9862b', 7)
  )
}

/** The cut of a roll whose filling is the sea. */
function ola(version: Version): Dibujo {
  const [alga, arroz, mar, sol] = {
    clara: ['#17323a', '#fdf9ef', '#0f766e', '#f4814f'],
    oscura: ['#2f9c90', '#fdf9ef', '#0f766e', '#f4814f'],
    ticket: ['#000', '#fff', '#000', '#fff'],
  }[version]
  // Three waves of 54 make 162, from x - 81 to x + 81. Even shifted by 13 that spans the filling's
  // circle of radius 60, and the clip path cuts off the rest.
  const cresta = (y: number, x: number) =>
    linea(`M${x - 81} ${y}${'q13.5 -20 27 0t27 0'.repeat(3)}`, arroz ?? '', 8)
  return (
    disco(98, alga ?? '') +
    disco(84, arroz ?? '') +
    (version === 'ticket' ? '' : rueda(14, 73, () => elipse(5, 2.6, '#e3d8bd'))) +
    `<clipPath id="mar"><circle r="60"/></clipPath><g clip-path="url(#mar)">${disco(60, mar ?? '')}${en(20, -30, disco(14, sol ?? ''))}${cresta(-4, 0)}${cresta(18, 13)}${cresta(40, 0)}</g>`
  )
}

export const comalBravoMarca: Marca = {
  fondoDelIcono: '#f8e6c4',
  emblema: toro,
  nombre(version) {
    const [tinta, acento] = {
      clara: ['#2a1a10', '#b93a1e'],
      oscura: ['#f8eedd', '#f3a43c'],
      ticket: ['#000', '#000'],
    }[version]
    const comal = rotulo('COMAL', tinta ?? '', 20, 31)
    const bravo = rotulo('BRAVO', acento ?? '', 20, 31)
    // Squeezes the first word to the width of the second: the M is wider than the other letters,
    // so the words measure 464 and 444 and the scale is about 0.957. Only x is scaled, so both
    // lines keep their height.
    const parejo = `<g transform="scale(${bravo.ancho / comal.ancho} 1)">${comal.dibujo}</g>`
    return {
      ancho: bravo.ancho,
      alto: bravo.alto * 2 + 12,
      dibujo: parejo + en(0, bravo.alto + 12, bravo.dibujo),
    }
  },
}

export const mareaAltaMarca: Marca = {
  fondoDelIcono: '#0f766e',
  emblema: ola,
  nombre(version) {
    const [tinta, acento] = {
      clara: ['#17323a', '#0f766e'],
      oscura: ['#ffffff', '#7fd6cb'],
      ticket: ['#000', '#000'],
    }[version]
    const marea = rotulo('MAREA', tinta ?? '', 13, 32)
    const alta = rotulo('ALTA', acento ?? '', 13, 32)
    const inicio = marea.ancho + 44
    return { ancho: inicio + alta.ancho, alto: marea.alto, dibujo: marea.dibujo + en(inicio, 0, alta.dibujo) }
  },
}

/**
 * The rounded width goes into both the size and the viewBox, so one unit stays one pixel. The
 * height is written as given.
 */
const hoja = (ancho: number, alto: number, dibujo: Dibujo): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${Math.round(ancho)}" height="${alto}" viewBox="0 0 ${Math.round(ancho)} ${alto}">${dibujo}</svg>`

/** Mark and name side by side, without a ground. */
export function logotipo(marca: Marca, version: Version): string {
  const { ancho, alto, dibujo } = marca.nombre(version)
  // Height of the sheet and side of the emblem's square. At 1.25 the round emblem's radius of 98
  // becomes 122.5 of the 130 available. The two-line name is 252 high and starts at 4; one higher
  // than 260 would be cut off.
  const lado = 260
  return hoja(
    lado + 24 + ancho,
    lado,
    en(lado / 2, lado / 2, marca.emblema(version), 0, 1.25) + en(lado + 24, (lado - alto) / 2, dibujo),
  )
}

/**
 * Uses the 'clara' emblem over the house's own ground colour, both centred on the 512 square.
 */
export const icono = (marca: Marca): string =>
  hoja(
    512,
    512,
    en(256, 256, caja(512, 512, 112, marca.fondoDelIcono) + en(0, 0, marca.emblema('clara'), 0, 2.1)),
  )
