const POR_LOTE = 200

/** The list in parts that one request each can carry. */
export function partirEnLotes<Cosa>(lista: readonly Cosa[]): Cosa[][] {
  return Array.from({ length: Math.ceil(lista.length / POR_LOTE) }, (_, lote) =>
    lista.slice(lote * POR_LOTE, (lote + 1) * POR_LOTE),
  )
}
