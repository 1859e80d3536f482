import { fijarCanonica } from '@/core/pantalla/fijarCanonica.ts'
import { fijarMeta } from '@/core/pantalla/fijarMeta.ts'

/** What a page says of itself to search engines and in shared links. */
export interface Metadatos {
  readonly titulo: string
  readonly etiquetas: readonly (readonly [atributo: 'name' | 'property', clave: string, contenido: string])[]
  /** The address under which it is found; nothing for a page that has none of its own. */
  readonly canonica: string | undefined
}

/** Writes them into the document; the next page writes its own over them. */
export function fijarMetadatos({ titulo, etiquetas, canonica }: Metadatos): void {
  document.title = titulo
  for (const [atributo, clave, contenido] of etiquetas) fijarMeta(atributo, clave, contenido)
  if (canonica) fijarCanonica(canonica)
}
