/** What a text written by the restaurant is made of. */
type BloqueDeTexto =
  | { readonly tipo: 'titulo'; readonly texto: string }
  | { readonly tipo: 'parrafo' | 'lista'; readonly lineas: readonly string[] }

const TITULO = /^#{1,3}\s+/
const PUNTO = /^\s*[-•*]\s+/

/** Reads the few marks that people may write: "#" for a title, "-" for a list; blank lines part the blocks. */
export function bloquesDeTexto(texto: string): readonly BloqueDeTexto[] {
  return texto
    .replaceAll('\r\n', '\n')
    .split(/\n\s*\n/)
    .map((bloque) => bloque.trim())
    .filter(Boolean)
    .flatMap(leerBloque)
}

function leerBloque(bloque: string): readonly BloqueDeTexto[] {
  const [primera = '', ...resto] = bloque.split('\n')
  if (TITULO.test(primera)) {
    const titulo = { tipo: 'titulo', texto: primera.replace(TITULO, '') } as const
    return resto.length > 0 ? [titulo, { tipo: 'parrafo', lineas: resto }] : [titulo]
  }
  const lineas = [primera, ...resto]
  return lineas.every((linea) => PUNTO.test(linea))
    ? [{ tipo: 'lista', lineas: lineas.map((linea) => linea.replace(PUNTO, '').trim()) }]
    : [{ tipo: 'parrafo', lineas }]
}

interface Trozo {
  readonly texto: string
  readonly fuerte: boolean
}

/** The pieces of a line; what stands between two pairs of asterisks is bold. */
export function textoEnLinea(linea: string): readonly Trozo[] {
  return linea
    .split(/(\*\*[^*]+\*\*)/)
    .filter(Boolean)
    .map((texto) => {
      const fuerte = texto.length > 4 && texto.startsWith('**') && texto.endsWith('**')
      return { texto: fuerte ? texto.slice(2, -2) : texto, fuerte }
    })
}
