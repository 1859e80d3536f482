/** What fits on a line of the narrow paper. */
export const ANCHO = 32
const BLANCO = '\u00a0'

export const separador = '-'.repeat(ANCHO)

export function centrado(texto: string): string {
  return BLANCO.repeat(Math.max(0, Math.floor((ANCHO - texto.length) / 2))) + texto
}

/** The right text, an amount, stays whole; the left one gives way. */
export function renglon(izquierda: string, derecha: string): string {
  const cabe = izquierda.slice(0, Math.max(0, ANCHO - derecha.length - 1))
  return cabe + BLANCO.repeat(Math.max(1, ANCHO - cabe.length - derecha.length)) + derecha
}
