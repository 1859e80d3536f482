// What receipt printers are told between the texts. The feed is 0x0A.

const ESC = '\x1b'
const GS = '\x1d'

export const INICIAR = `${ESC}@`
/** The code page that `codificarCp858` writes. */
export const PAGINA_CP858 = `${ESC}t\x13`
export const ALINEAR = { izq: `${ESC}a\x00`, centro: `${ESC}a\x01`, der: `${ESC}a\x02` } as const
export const NEGRITA = `${ESC}E\x01`
export const SIN_NEGRITA = `${ESC}E\x00`
export const LETRA_CHICA = `${ESC}M\x01`
export const LETRA_NORMAL = `${ESC}M\x00`
export const INVERSO = `${GS}B\x01`
export const SIN_INVERSO = `${GS}B\x00`
/** Feeds the text past the knife, then cuts all but a corner. */
export const AVANZAR = `${ESC}d\x04`
export const CORTAR = `${GS}V\x01`

/** How many times as wide and as high as normal letters. */
export const tamano = (ancho: number, alto: number): string =>
  `${GS}!${String.fromCharCode((ancho - 1) * 16 + alto - 1)}`
