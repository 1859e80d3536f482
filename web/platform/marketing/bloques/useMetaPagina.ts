import { createContext, use, useEffect } from 'react'
import { fijarCanonica } from '@/core/pantalla/fijarCanonica.ts'
import { fijarMeta } from '@/core/pantalla/fijarMeta.ts'
import { etiquetasDePagina, type MetaPagina } from '@/platform/marketing/bloques/etiquetasDePagina.ts'

/** Takes what a page says of itself while it is drawn without a document. */
export const ContextoMeta = createContext<((pagina: MetaPagina) => void) | null>(null)

/** Names the page to search engines and in shared links; the next page writes its own over it. */
export function useMetaPagina({ titulo, descripcion, indexable = true }: MetaPagina): void {
  use(ContextoMeta)?.({ titulo, descripcion, indexable })
  useEffect(() => {
    const { origin, pathname } = window.location
    const pagina = etiquetasDePagina({ titulo, descripcion, indexable }, origin, pathname)
    document.title = pagina.titulo
    for (const [atributo, clave, contenido] of pagina.etiquetas) fijarMeta(atributo, clave, contenido)
    fijarCanonica(pagina.canonica)
  }, [titulo, descripcion, indexable])
}
