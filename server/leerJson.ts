/** The text has so many values that reading it would hold up everybody else. */
export class JsonDesmedido extends Error {}

/** How deep lists and objects may lie in one another; deeper ones run the database out of stack. */
const nivelesMaximos = 1_000

/** The most values in what visitors send; a large order has a few hundred. */
const piezasDeVisita = 5_000

/** Reads JSON from outside, unless it has too many values. */
export function leerJson(texto: string, piezasMaximas = piezasDeVisita): unknown {
  exigirMesurado(texto, piezasMaximas)
  return JSON.parse(texto)
}

/**
 * Counts the values before anything is built of them. What JSON costs lies in their number more than in its length: an
 * object with 150,000 names takes half a second.
 */
export function exigirMesurado(texto: string, piezasMaximas: number): void {
  let piezas = 0
  let niveles = 0
  for (let lugar = 0; lugar < texto.length; lugar++) {
    switch (texto[lugar]) {
      case '"':
        lugar = finDeTexto(texto, lugar)
        break
      case ',':
        piezas++
        break
      case '{':
      case '[':
        piezas++
        niveles++
        break
      case '}':
      case ']':
        niveles--
    }
    if (piezas > piezasMaximas) throw new JsonDesmedido('Too many values in json')
    if (niveles > nivelesMaximos) throw new SyntaxError('Too deeply nested json')
  }
}

/** The place of the quote that ends the text which begins at `inicio`. */
function finDeTexto(texto: string, inicio: number): number {
  for (let fin = texto.indexOf('"', inicio + 1); fin >= 0; fin = texto.indexOf('"', fin + 1)) {
    let barras = 0
    while (texto[fin - 1 - barras] === '\\') barras++
    if (barras % 2 === 0) return fin
  }
  return texto.length
}
