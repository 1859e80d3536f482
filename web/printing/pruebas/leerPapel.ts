/*
 * Reads the bytes for a printer back into lines, pictures, feeds and cuts, and throws on what it
 * does not know. All reading goes through one shared position, so a command has to take exactly
 * its own parameters, or the bytes after it are read as something else. Style and code page stay
 * in force until a command changes them, while text gathers in an open line until a line feed or
 * the paper's edge closes it. The other functions turn the result into plain text or QR modules
 * for comparison.
 */
import { codificarCp858 } from '@/printing/escpos/codificarCp858.ts'

// A receipt printer on paper of so many dots: it understands what this system sends and refuses everything else, so
// that a command which comes out of somebody's name is noticed.

export interface Estilo {
  /**
   * Width and height are multiples of the normal letter, from 1 to 16 as the size command sets
   * them.
   */
  readonly ancho: number
  readonly alto: number
  readonly negrita: boolean
  readonly inverso: boolean
  readonly chica: boolean
}

export interface Letra extends Estilo {
  readonly letra: string
}

export type Impreso =
  | { readonly t: 'renglon'; readonly letras: readonly Letra[]; readonly alinear: number }
  | { readonly t: 'imagen'; readonly ancho: number; readonly filas: readonly (readonly boolean[])[] }
  | { readonly t: 'avance'; readonly renglones: number }
  | { readonly t: 'corte' }

export interface Papel {
  readonly puntos: number
  readonly impreso: readonly Impreso[]
  /** Lines that the printer had to break, because they were wider than the paper. */
  readonly desbordados: number
}

/** Dots from one letter to the next. */
export const pasoDe = ({ ancho, chica }: Estilo): number => (chica ? 9 : 12) * ancho

const NORMAL: Estilo = { ancho: 1, alto: 1, negrita: false, inverso: false, chica: false }
const PAGINA_858 = 19

/**
 * The way back from byte to letter, made by encoding each character of the range and noting the
 * byte that comes out. Results below 0x80 stay out, because escribir reads those bytes as ASCII.
 */
const letras = new Map<number, string>()
for (let punto = 0xa0; punto < 0x2100; punto++) {
  const letra = String.fromCharCode(punto)
  const [byte = 0] = codificarCp858(letra)
  if (byte >= 0x80) letras.set(byte, letra)
}

export function leerPapel(datos: Uint8Array, puntos: 384 | 576): Papel {
  const impreso: Impreso[] = []
  let estilo = NORMAL
  let alinear = 0
  let pagina = 0
  let renglon: Letra[] = []
  let desbordados = 0
  let lugar = 0

  const siguiente = (): number => {
    const byte = datos[lugar++]
    if (byte === undefined) throw new Error('The last command is not complete')
    return byte
  }
  const cerrar = () => {
    // The line takes the alignment in force when it closes, not when its letters were written. It
    // also gets a new array afterwards, since the paper keeps the old one.
    impreso.push({ t: 'renglon', letras: renglon, alinear })
    renglon = []
  }
  const escribir = (byte: number) => {
    // Bytes from 0x80 up have a letter only while the right code page is chosen; without that
    // command the same byte throws.
    const letra = byte < 0x80 ? String.fromCharCode(byte) : pagina === PAGINA_858 && letras.get(byte)
    if (!letra) throw new Error(`No letter for ${byte} in code page ${pagina}`)
    const ocupado = renglon.reduce((suma, otra) => suma + pasoDe(otra), 0)
    // The break comes before the letter that no longer fits: 384 dots hold 32 letters of 12, and
    // the 33rd opens a new line.
    if (ocupado + pasoDe(estilo) > puntos) {
      desbordados++
      cerrar()
    }
    renglon.push({ letra, ...estilo })
  }
  const alInicio = () => {
    if (renglon.length > 0) throw new Error('This command works at the start of a line only')
  }
  const imagen = () => {
    // The list is evaluated from left to right, so the order of the names is the order of the
    // bytes. Sizes come low byte first, the width in bytes and not in dots: 48 and 0 mean 384
    // dots.
    const [modo, xL, xH, yL, yH] = [siguiente(), siguiente(), siguiente(), siguiente(), siguiente()]
    if (modo !== 0) throw new Error(`Raster mode ${modo}`)
    const [bytes, alto] = [xL + xH * 256, yL + yH * 256]
    // Rows are filled one after another, which keeps the calls to siguiente in the order of the
    // data. The highest bit is the leftmost dot: 0xA0 gives dark, light, dark and five light ones.
    const filas = Array.from({ length: alto }, () =>
      Array.from({ length: bytes }, siguiente).flatMap((byte) =>
        Array.from({ length: 8 }, (_, bit) => (byte & (0x80 >> bit)) !== 0),
      ),
    )
    impreso.push({ t: 'imagen', ancho: bytes * 8, filas })
  }

  const ordenes: Record<string, () => void> = {
    '\x1b@': () => {
      estilo = NORMAL
      alinear = 0
      pagina = 0
    },
    '\x1bt': () => {
      pagina = siguiente()
    },
    '\x1ba': () => {
      alInicio()
      alinear = siguiente()
    },
    '\x1bE': () => {
      estilo = { ...estilo, negrita: siguiente() === 1 }
    },
    '\x1bM': () => {
      estilo = { ...estilo, chica: siguiente() === 1 }
    },
    '\x1bd': () => impreso.push({ t: 'avance', renglones: siguiente() }),
    '\x1d!': () => {
      const tamano = siguiente()
      // The high half of the byte holds the width less one, the low half the height less one: 0x11
      // gives 2 by 2, and 0 the normal size.
      estilo = { ...estilo, ancho: (tamano >> 4) + 1, alto: (tamano & 15) + 1 }
    },
    '\x1dB': () => {
      estilo = { ...estilo, inverso: siguiente() === 1 }
    },
    '\x1dv': () => {
      alInicio()
      if (siguiente() !== 0x30) throw new Error('Only GS v 0 draws a picture')
      imagen()
    },
    '\x1dV': () => {
      alInicio()
      if (siguiente() !== 1) throw new Error('Not a partial cut')
      impreso.push({ t: 'corte' })
    },
  }

  while (lugar < datos.length) {
    const byte = siguiente()
    // A feed with nothing written still closes a line, so blank lines stay on the paper as lines
    // without letters.
    if (byte === 0x0a) cerrar()
    else if (byte === 0x1b || byte === 0x1d) {
      const orden = String.fromCharCode(byte, siguiente())
      const obedecer = ordenes[orden]
      // The position in this message is already past both bytes of the command.
      if (!obedecer) throw new Error(`Unknown command ${JSON.stringify(orden)} at ${lugar}`)
      obedecer()
    } else if (byte < 0x20 || byte === 0x7f) throw new Error(`Control character ${byte} at ${lugar}`)
    else escribir(byte)
  }
  // Letters still open here would be missing from the result, so the data has to end its last line
  // with a feed.
  if (renglon.length > 0) throw new Error('The last line was not fed')
  return { puntos, impreso, desbordados }
}

/** What stands on the paper, line by line, without the empty ones. */
export function textoDe(papel: Papel): string[] {
  return papel.impreso
    .flatMap((parte) => (parte.t === 'renglon' ? [parte.letras.map(({ letra }) => letra).join('')] : []))
    .filter((renglon) => renglon.trim() !== '')
}

/** The dark modules of the QR code in a picture, as a reader finds them: by the corner that is 7 modules wide. */
export function leerQr(filas: readonly (readonly boolean[])[]): boolean[][] {
  const arriba = filas.findIndex((fila) => fila.includes(true))
  const primera = filas[arriba] ?? []
  const izquierda = primera.indexOf(true)
  // The first dark run is the top edge of the corner square: 28 dots make modules of 4. The first
  // row also ends in the dark edge of the right corner, so its whole dark span gives the side: 100
  // dots are 25 modules.
  const modulo = (primera.indexOf(false, izquierda) - izquierda) / 7
  const lado = (primera.lastIndexOf(true) + 1 - izquierda) / modulo
  // Each module is sampled at its middle, so with 4 dots to a module the first is read 2 dots in
  // from the corner.
  return Array.from({ length: lado }, (_, y) =>
    Array.from(
      { length: lado },
      (_, x) =>
        filas[Math.floor(arriba + (y + 0.5) * modulo)]?.[Math.floor(izquierda + (x + 0.5) * modulo)] ?? false,
    ),
  )
}
