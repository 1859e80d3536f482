/** More is a slip of the finger, and as hours it would lie beyond all dates. */
const MAXIMO = 99_999

/** A whole number above 0 as somebody typed it; anything else counts as the usual one. */
export function enteroO(porOmision: number, texto: string): number {
  const entero = Math.trunc(Number(texto))
  return entero > 0 && entero <= MAXIMO ? entero : porOmision
}
