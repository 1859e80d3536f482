/** The trimmed text, or nothing, so that `??` can put another in its place. */
export function textoOpcional(texto: string | null | undefined): string | undefined {
  return texto?.trim() || undefined
}
