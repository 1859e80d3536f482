const piezas = /'(?:[^']|'')*'|(?:[\w$]+|"(?:[^"]|"")*")\(?|[()]/g

/**
 * Whether a rule decides by the row's own values and by who asks. One that looks other rows up by those values
 * may refuse a deleted row for no other reason than that they went with it.
 */
export function miraSoloLaFila(regla: string, columnas: readonly string[]): boolean {
  const enLlamada: boolean[] = []
  for (const [pieza] of regla.matchAll(piezas)) {
    if (pieza.endsWith('(')) enLlamada.push(pieza !== '(' || enLlamada.at(-1) === true)
    else if (pieza === ')') enLlamada.pop()
    else if (pieza === 'FROM') return false
    else if (enLlamada.at(-1) && columnas.includes(pieza.replace(/^"|"$/g, ''))) return false
  }
  return true
}
