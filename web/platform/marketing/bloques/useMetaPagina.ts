import { createContext, use, useEffect } from 'react'
import { fijarMetadatos } from '@/core/pantalla/fijarMetadatos.ts'
import { etiquetasDePagina, type MetaPagina } from '@/platform/marketing/bloques/etiquetasDePagina.ts'

/** Takes what a page says of itself while it is drawn without a document. */
export const ContextoMeta = createContext<((pagina: MetaPagina) => void) | null>(null)

/** Names the page to search engines and in shared links; the next page writes its own over it. */
export function useMetaPagina({ titulo, descripcion, indexable = true }: MetaPagina): void {
  use(ContextoMeta)?.({ titulo, descripcion, indexable })
  useEffect(() => {
    const { origin, pathname } = window.location
    fijarMetadatos(etiquetasDePagina({ titulo, descripcion, indexable }, origin, pathname))
  }, [titulo, descripcion, indexable])
}
