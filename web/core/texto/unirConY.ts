/** "Centro, Roma y Condesa". */
export function unirConY(textos: readonly string[]): string {
  const ultimo = textos.at(-1) ?? ''
  const otros = textos.slice(0, -1).join(', ')
  // `otros` is empty for a single text or none, and then no "y" is written.
  return otros ? `${otros} y ${ultimo}` : ultimo
}
