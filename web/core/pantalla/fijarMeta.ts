/** Writes a tag that search engines and shared links read; the page has one of each. */
export function fijarMeta(atributo: 'name' | 'property', clave: string, contenido: string): void {
  let etiqueta = document.head.querySelector<HTMLMetaElement>(`meta[${atributo}="${CSS.escape(clave)}"]`)
  if (!etiqueta) {
    etiqueta = document.createElement('meta')
    etiqueta.setAttribute(atributo, clave)
    document.head.append(etiqueta)
  }
  etiqueta.content = contenido
}
