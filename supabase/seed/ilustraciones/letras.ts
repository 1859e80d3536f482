import { type Dibujo, en, linea } from './trazo.ts'

/**
 * Letters of our own for the names of the houses: a name set in a typeface would look different on a machine
 * that lacks it. Each stands in a box of 60 by 100 and is drawn with one even stroke.
 */
const trazos: Readonly<Record<string, string>> = {
  A: 'M0 100V34Q0 0 30 0T60 34V100M0 62H60',
  B: 'M0 0V100M0 0H30Q56 0 56 24T30 48H0M30 48Q60 48 60 74T30 100H0',
  C: 'M60 30Q60 0 30 0T0 30V70Q0 100 30 100T60 70',
  E: 'M58 0H0V100H58M0 50H48',
  L: 'M0 0V100H56',
  M: 'M0 100V0L40 56L80 0V100',
  O: 'M0 30Q0 0 30 0T60 30V70Q60 100 30 100T0 70Z',
  R: 'M0 100V0H30Q60 0 60 27T30 54H0M30 54L60 100',
  T: 'M0 0H60M30 0V100',
  V: 'M0 0L30 100L60 0',
}

export interface Rotulo {
  readonly ancho: number
  readonly alto: number
  readonly dibujo: Dibujo
}

/** A word with its upper left corner at the origin. */
export function rotulo(palabra: string, color: string, grueso: number, aire: number): Rotulo {
  let x = grueso / 2
  const letras = [...palabra].map((letra) => {
    const puesta = en(x, grueso / 2, linea(trazos[letra] ?? '', color, grueso))
    x += (letra === 'M' ? 80 : 60) + aire
    return puesta
  })
  return { ancho: x - aire + grueso / 2, alto: 100 + grueso, dibujo: letras.join('') }
}
