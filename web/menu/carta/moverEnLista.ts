/** The list with one of its members a place further up or down. */
export function moverEnLista<Cosa>(lista: readonly Cosa[], lugar: number, paso: -1 | 1): readonly Cosa[] {
  const nueva = [...lista]
  const movidas = nueva.splice(lugar, 1)
  nueva.splice(lugar + paso, 0, ...movidas)
  return nueva
}
