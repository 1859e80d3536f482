export interface Bloque {
  readonly tipo: 'titulo' | 'subtitulo' | 'apartado' | 'punto' | 'cita' | 'salto' | 'parrafo'
  readonly texto: string
}

const MARCAS = [
  ['# ', 'titulo'],
  ['## ', 'subtitulo'],
  ['### ', 'apartado'],
  ['- ', 'punto'],
  ['* ', 'punto'],
  ['> ', 'cita'],
] as const

/** An article's lines as what they are shown as. Only the mark at a line's very start counts; all else is text. */
export function renderizarContenido(contenido: string): Bloque[] {
  return contenido.split('\n').map((linea) => {
    const marca = MARCAS.find(([inicio]) => linea.startsWith(inicio))
    if (marca) return { tipo: marca[1], texto: linea.slice(marca[0].length) }
    return linea.trim() ? { tipo: 'parrafo', texto: linea } : { tipo: 'salto', texto: '' }
  })
}
