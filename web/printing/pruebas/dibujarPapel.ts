/*
 * Turns the pieces that leerPapel read into one SVG string. A running y goes down the paper:
 * dibujar puts each piece at the current y, then altoDe says how far y moves, so the two switches
 * have to agree on the room a piece takes. Letters advance by pasoDe, the same measure with which
 * the reader broke the lines.
 */
import { type Impreso, type Letra, type Papel, pasoDe } from '@/printing/pruebas/leerPapel.ts'

const MARGEN = 16
/** Paper that a line takes at the least. */
const RENGLON = 30

/** The paper as a picture, one dot of the printer to a pixel. */
export function dibujarPapel({ impreso, puntos }: Papel): string {
  let y = MARGEN
  let trazos = ''
  for (const parte of impreso) {
    trazos += dibujar(parte, y, puntos)
    y += altoDe(parte)
  }
  const [ancho, alto] = [puntos + 2 * MARGEN, y + MARGEN]
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${ancho}" height="${alto}" font-family="DejaVu Sans Mono, monospace"><rect width="100%" height="100%" fill="#fff"/>${trazos}</svg>`
}

/**
 * The 0 gives a line without letters a height of 0 instead of -Infinity; a letter with alto 2
 * gives 48.
 */
const letraMasAlta = (letras: readonly Letra[]): number =>
  Math.max(0, ...letras.map((letra) => letra.alto * 24))

function altoDe(parte: Impreso): number {
  switch (parte.t) {
    case 'renglon':
      return Math.max(RENGLON, letraMasAlta(parte.letras))
    case 'imagen':
      return parte.filas.length
    case 'avance':
      return parte.renglones * RENGLON
    case 'corte':
      return 0
  }
}

function dibujar(parte: Impreso, y: number, puntos: number): string {
  switch (parte.t) {
    case 'renglon': {
      const ancho = parte.letras.reduce((suma, letra) => suma + pasoDe(letra), 0)
      const base = y + letraMasAlta(parte.letras)
      // Alignment works as a factor on the free dots: 0 is left, 1 centre, 2 right. Ten normal
      // letters on 576 dots take 120, so centred they start at 16 + 456 / 2 = 244.
      let x = MARGEN + ((puntos - ancho) * parte.alinear) / 2
      let trazos = ''
      for (const letra of parte.letras) {
        trazos += dibujarLetra(letra, x, base)
        x += pasoDe(letra)
      }
      return trazos
    }
    case 'imagen':
      return `<path d="${parte.filas.map((fila, i) => tramos(fila, y + i)).join('')}"/>`
    case 'avance':
      return ''
    case 'corte':
      return `<path d="M${MARGEN} ${y}h${puntos}" stroke="#999" stroke-dasharray="6"/>`
  }
}

function dibujarLetra(letra: Letra, x: number, base: number): string {
  const paso = pasoDe(letra)
  const fondo = letra.inverso ? `<path d="M${x} ${base}h${paso}v${-24 * letra.alto}h${-paso}z"/>` : ''
  if (letra.letra === ' ') return fondo
  const texto = letra.letra.replace('&', '&amp;').replace('<', '&lt;')
  // The letters of this font are 0.602 as wide as high.
  const cuerpo = (letra.chica ? 9 : 12) / 0.602
  return `${fondo}<text transform="translate(${x} ${base - 5 * letra.alto}) scale(${letra.ancho} ${letra.alto})" font-size="${cuerpo}"${letra.negrita ? ' font-weight="bold"' : ''}${letra.inverso ? ' fill="#fff"' : ''}>${texto}</text>`
}

function tramos(fila: readonly boolean[], y: number): string {
  let trazo = ''
  for (let x = fila.indexOf(true); x >= 0; ) {
    // No false after x means that the run reaches the edge, so it ends at the length of the row.
    // Dots 1 and 2 dark give a box from 17, 2 wide and 1 high.
    const fin = fila.indexOf(false, x)
    const hasta = fin < 0 ? fila.length : fin
    trazo += `M${MARGEN + x} ${y}h${hasta - x}v1h${x - hasta}z`
    x = fila.indexOf(true, hasta)
  }
  return trazo
}
