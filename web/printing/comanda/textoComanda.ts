const ACENTOS = /[\u0300-\u036f]/g
// Whatever a guest typed, none of it may reach the printer as a command.
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is taken out
const BLANCOS = /[\s\u0000-\u001f\u007f]+/g

/** A text as the kitchen's printers show it for sure: in one line, without accents and without commands. */
export function limpiarTextoComanda(valor: string | null | undefined): string {
  return (valor ?? '').normalize('NFD').replace(ACENTOS, '').replace(BLANCOS, ' ').trim()
}

/** Breaks between words; a word that fits on no line is cut. */
export function partirRenglones(texto: string, ancho: number): string[] {
  const renglones: string[] = []
  let actual = ''
  const cerrar = () => {
    if (actual) renglones.push(actual)
    actual = ''
  }
  for (let palabra of texto.split(' ').filter(Boolean)) {
    while (palabra.length > ancho) {
      cerrar()
      renglones.push(palabra.slice(0, ancho))
      palabra = palabra.slice(ancho)
    }
    if (actual && palabra && actual.length + 1 + palabra.length > ancho) cerrar()
    actual = [actual, palabra].filter(Boolean).join(' ')
  }
  cerrar()
  return renglones
}
