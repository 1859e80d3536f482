export interface Sentencia {
  /** As it was written, with the comment right before it. */
  readonly texto: string
  /** What the database makes of it: no comments and no line breaks, except in the bodies of functions. */
  readonly esencia: string
}

const fichas =
  /--[^\n]*|\/\*[\s\S]*?\*\/|'(?:[^']|'')*'|"[^"]*"|\$(\w*)\$[\s\S]*?\$\1\$|;|\s+|[^\s;'"$/-]+|\S/g

/** Splits a script at the semicolons that end its statements. */
export function partir(guion: string): Sentencia[] {
  const sentencias: Sentencia[] = []
  let texto = ''
  let esencia = ''
  for (const [ficha] of guion.replaceAll('\r\n', '\n').matchAll(fichas)) {
    if (ficha === ';') {
      sentencias.push({ texto: `${texto.trimStart()};`, esencia: esencia.trim() })
      texto = ''
      esencia = ''
    } else if (/^(--|\/\*)/.test(ficha)) {
      texto += ficha
    } else if (/^\s/.test(ficha)) {
      // A blank line before the statement ends the comment that speaks of something else.
      texto = esencia === '' && ficha.split('\n').length > 2 ? '' : texto + ficha
      if (!esencia.endsWith(' ')) esencia += esencia && ' '
    } else {
      texto += ficha
      esencia += ficha
    }
  }
  if (esencia.trim()) sentencias.push({ texto: texto.trim(), esencia: esencia.trim() })
  return sentencias
}
