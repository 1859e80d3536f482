/** The lines of a text that somebody typed, without the empty ones. */
export function parrafos(texto: unknown): string[] {
  if (typeof texto !== 'string') return []
  return texto
    .split(/\r?\n/)
    .map((linea) => linea.trim())
    .filter(Boolean)
}
