/*
 * Builds garnishes and toppings as SVG fragments out of the primitives of trazo.ts. Layers are
 * joined from back to front, because later SVG covers earlier, so the order of the sums matters.
 * Most measures are fractions of the radius or length passed in, which lets a piece grow as a
 * whole. Scattered toppings go through picado, which places and turns small pieces with the
 * caller's Azar.
 */
import {
  type Azar,
  caja,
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

/** What is strewn or laid over a dish. Each piece is drawn around the origin. */

export function rodajaDeCitrico(r: number, cascara = '#5f8f2a', pulpa = '#c3dc6a'): Dibujo {
  // A wedge from 0.1r to about 0.78r, 0.48r wide near its outer end. That is roughly 38 degrees of
  // the 45 each of the eight has, and the pale disc shows through between them.
  const gajo = `M0 ${-r * 0.1}L${r * 0.24} ${-r * 0.7}Q0 ${-r * 0.86} ${-r * 0.24} ${-r * 0.7}Z`
  return disco(r, cascara) + disco(r * 0.9, '#f3f5d5') + rueda(8, 0, () => forma(gajo, pulpa))
}

export function gajoDeLimon(r: number): Dibujo {
  // A half disc with its round side down. The cut edge bulges up by half its control height, 0.175
  // of the radius.
  const medio = (radio: number) =>
    `M${-radio} 0A${radio} ${radio} 0 0 0 ${radio} 0Q0 ${-radio * 0.35} ${-radio} 0Z`
  // Rind, pith and pulp are the same shape at shrinking sizes. The upward shift hides the rind
  // along the cut: the pith rises to 0.154r + 0.03r = 0.184r, past the rind's 0.175r, while below
  // it stops at 0.85r and leaves the rind visible.
  return (
    forma(medio(r), '#5f8f2a') +
    en(0, -r * 0.03, forma(medio(r * 0.88), '#eef3c8')) +
    en(0, -r * 0.04, forma(medio(r * 0.76), '#c3dc6a')) +
    linea(
      `M0 ${-r * 0.1}L0 ${r * 0.62}M${-r * 0.1} ${-r * 0.1}L${-r * 0.44} ${r * 0.46}M${r * 0.1} ${-r * 0.1}L${r * 0.44} ${r * 0.46}`,
      '#eef3c8',
      r * 0.06,
    )
  )
}

export function hojaDeCilantro(r: number, color = '#4f8a34'): Dibujo {
  const hoja = `M0 0C${-r * 0.5} ${-r * 0.2} ${-r * 0.5} ${-r * 0.7} ${-r * 0.16} ${-r * 0.66}C${-r * 0.14} ${-r} ${r * 0.14} ${-r} ${r * 0.16} ${-r * 0.66}C${r * 0.5} ${-r * 0.7} ${r * 0.5} ${-r * 0.2} 0 0Z`
  // The three leaflets share their base at the origin and fan out from it, the outer two at 0.8 of
  // the size.
  return [-68, 0, 68].map((giro) => en(0, 0, forma(hoja, color), giro, giro === 0 ? 1 : 0.8)).join('')
}

export function hojaLarga(largo: number, color = '#3f7d3a', nervio = '#7fae5a'): Dibujo {
  const a = largo / 2
  return (
    forma(
      `M0 ${-a}C${a * 0.55} ${-a * 0.4} ${a * 0.5} ${a * 0.5} 0 ${a}C${-a * 0.5} ${a * 0.5} ${-a * 0.55} ${-a * 0.4} 0 ${-a}Z`,
      color,
    ) + linea(`M0 ${-a * 0.7}V${a * 0.8}`, nervio, largo * 0.035)
  )
}

export const cubito = (lado: number, color: string, luz = '#ffffff55'): Dibujo =>
  caja(lado, lado, lado * 0.25, color) +
  en(-lado * 0.12, -lado * 0.16, caja(lado * 0.5, lado * 0.36, lado * 0.14, luz))

export function rebanadaDeAguacate(largo: number): Dibujo {
  // Every coordinate carries k, so the crescent shrinks towards the origin and the copies nest as
  // skin, outer flesh and inner flesh.
  const luna = (k: number) =>
    `M${-largo * 0.5 * k} 0C${-largo * 0.4 * k} ${-largo * 0.34 * k} ${largo * 0.4 * k} ${-largo * 0.34 * k} ${largo * 0.5 * k} 0C${largo * 0.3 * k} ${-largo * 0.08 * k} ${-largo * 0.3 * k} ${-largo * 0.08 * k} ${-largo * 0.5 * k} 0Z`
  return (
    forma(luna(1), '#55802c') +
    en(0, -largo * 0.012, forma(luna(0.92), '#a9c75a')) +
    en(0, largo * 0.03, forma(luna(0.7), '#e3e59a'))
  )
}

/**
 * One arc stroked twice: the colour, 0.13r wide, runs along the middle of the pale 0.34r and
 * leaves a rim of 0.105r on both sides.
 */
export function aroDeCebolla(r: number, color = '#b4527e'): Dibujo {
  return (
    linea(`M${-r} 0A${r} ${r * 0.7} 0 0 1 ${r} 0`, '#f4dbe6', r * 0.34) +
    linea(`M${-r} 0A${r} ${r * 0.7} 0 0 1 ${r} 0`, color, r * 0.13)
  )
}

export const rabano = (r: number): Dibujo =>
  disco(r, '#c93a5b') + disco(r * 0.84, '#fbf3f1') + disco(r * 0.3, '#f3dfe0')

export const rodajaDeChile = (r: number, color = '#3f8437'): Dibujo =>
  disco(r, color) + disco(r * 0.66, '#dbe8a8') + rueda(3, r * 0.3, () => disco(r * 0.13, '#f8f4d2'))

/**
 * The body spans the given length, but the stem sticks out on the left to -0.64 of it, so the
 * whole is 1.14 times as long as asked.
 */
export function aji(largo: number, color: string): Dibujo {
  return (
    forma(
      `M${-largo * 0.5} 0C${-largo * 0.3} ${-largo * 0.22} ${largo * 0.2} ${-largo * 0.16} ${largo * 0.5} ${largo * 0.1}C${largo * 0.1} ${largo * 0.12} ${-largo * 0.3} ${largo * 0.16} ${-largo * 0.5} 0Z`,
      color,
    ) +
    linea(
      `M${-largo * 0.32} ${-largo * 0.05}Q0 ${-largo * 0.1} ${largo * 0.22} ${-largo * 0.01}`,
      '#ffffff55',
      largo * 0.03,
    ) +
    linea(`M${-largo * 0.48} 0L${-largo * 0.64} ${-largo * 0.05}`, '#4b7a2d', largo * 0.06)
  )
}

/** Chopped things over an area: onion, tomato, cheese, herbs. */
export function picado(
  azar: Azar,
  cuantos: number,
  rx: number,
  ry: number,
  pieza: (azar: Azar) => Dibujo,
): Dibujo {
  // All positions are settled before the first piece is made; then each piece takes what it needs
  // from azar before its turn is drawn. Changing this order changes the pictures.
  return esparcir(azar, cuantos, rx, ry)
    .map(({ x, y }) => en(x, y, pieza(azar), azar.entre(0, 360)))
    .join('')
}

/**
 * The herbs come second and lie over the onion, in a smaller number rounded up: 9 pieces of onion
 * bring 6 leaves.
 */
export const cebollaYCilantro = (azar: Azar, rx: number, ry: number, cuantos = 9): Dibujo =>
  picado(azar, cuantos, rx, ry, () => caja(11, 10, 3, '#fffaf0')) +
  picado(azar, Math.ceil(cuantos * 0.6), rx, ry, () => hojaDeCilantro(13))

export const ajonjoli = (azar: Azar, cuantos: number, rx: number, ry: number, color = '#fff3d0'): Dibujo =>
  picado(azar, cuantos, rx, ry, () => elipse(4.4, 2.5, color))

export const quesoFresco = (azar: Azar, cuantos: number, rx: number, ry: number): Dibujo =>
  picado(azar, cuantos, rx, ry, () => forma(mancha(azar, 8, 6, 0.25, 6), '#fffdf4'))

/** Sauce or cream poured to and fro over a width. */
export function chorro(ancho: number, alto: number, vueltas: number, color: string, grueso: number): Dibujo {
  // Each turn is one full wave: Q makes the rise and T mirrors it into the dip. With a width of
  // 120 and 3 turns the step is 40, so waves start at -60, -20 and 20 and the line ends at 60. A
  // quadratic curve reaches half its control height, so the wave covers only half of alto.
  const paso = ancho / vueltas
  const trazo = Array.from({ length: vueltas }, (_, i) => {
    const x = -ancho / 2 + paso * i
    return `Q${x + paso * 0.25} ${-alto / 2} ${x + paso * 0.5} 0T${x + paso} 0`
  }).join('')
  return linea(`M${-ancho / 2} 0${trazo}`, color, grueso)
}

/** A small dish with sauce. */
export const salsera = (r: number, salsa: string, barro = '#8c4a2f'): Dibujo =>
  en(5, 8, disco(r, '#00000026')) +
  disco(r, barro) +
  disco(r * 0.84, '#00000030') +
  disco(r * 0.78, salsa) +
  en(-r * 0.22, -r * 0.28, elipse(r * 0.3, r * 0.12, '#ffffff38'))

export function camaron(r: number, color = '#f08a5b'): Dibujo {
  const lomo = `M${-r * 0.7} ${r * 0.35}A${r * 0.72} ${r * 0.72} 0 1 1 ${r * 0.62} ${r * 0.5}`
  return (
    linea(lomo, color, r * 0.5) +
    linea(lomo, '#fbd3b4', r * 0.16) +
    repetir(4, (i) => {
      // Gives 200, 242, 284 and 326 degrees. As y grows downwards in SVG, these lie on the upper
      // half, where the back is.
      const angulo = ((200 + i * 42) * Math.PI) / 180
      const [c, s] = [Math.cos(angulo), Math.sin(angulo)]
      return linea(`M${c * r * 0.5} ${s * r * 0.5}L${c * r * 0.94} ${s * r * 0.94}`, '#d9643a', r * 0.07)
    }) +
    en(r * 0.62, r * 0.62, forma(`M0 0L${r * 0.4} ${r * 0.1}L${r * 0.1} ${r * 0.4}Z`, '#d9643a'))
  )
}

export function huevo(azar: Azar, r: number): Dibujo {
  return (
    forma(mancha(azar, r, r * 0.9, 0.1, 8), '#fffdf6') +
    disco(r * 0.42, '#f5a623') +
    en(-r * 0.12, -r * 0.14, elipse(r * 0.14, r * 0.08, '#ffe0a0'))
  )
}

/**
 * The arch rises 0.17 of the length, half of what its control point says.
 */
export const tira = (largo: number, color: string, grueso = 8): Dibujo =>
  linea(`M${-largo / 2} 0Q0 ${-largo * 0.34} ${largo / 2} 0`, color, grueso)

/**
 * The darker copy sits 0.1r lower, so only its bottom edge shows and gives the kernel thickness.
 */
export const grano = (r: number, color: string): Dibujo =>
  en(0, r * 0.1, caja(r * 0.86, r, r * 0.36, '#b9781c')) +
  caja(r * 0.86, r, r * 0.36, color) +
  en(-r * 0.1, -r * 0.22, elipse(r * 0.16, r * 0.1, '#ffffff88'))
