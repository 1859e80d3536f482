import type { Metadatos } from '@/core/pantalla/fijarMetadatos.ts'
import { META_PREDETERMINADA } from '@/platform/marketing/contenido/metaPaginas.ts'

export interface MetaPagina {
  readonly titulo?: string
  readonly descripcion?: string
  /** Whether search engines may list the page. */
  readonly indexable?: boolean
}

/** What a page of the platform's site says of itself to search engines and in shared links. */
export function etiquetasDePagina(
  {
    titulo = META_PREDETERMINADA.titulo,
    descripcion = META_PREDETERMINADA.descripcion,
    indexable = true,
  }: MetaPagina,
  origen: string,
  ruta: string,
): Metadatos {
  const canonica = origen + ruta
  return {
    titulo,
    canonica,
    etiquetas: [
      ['name', 'description', descripcion],
      ['name', 'theme-color', META_PREDETERMINADA.color],
      ['name', 'robots', indexable ? 'index, follow, max-image-preview:large' : 'noindex, nofollow'],
      ['property', 'og:type', 'website'],
      ['property', 'og:site_name', 'Tavrix'],
      ['property', 'og:title', titulo],
      ['property', 'og:description', descripcion],
      ['property', 'og:url', canonica],
      ['property', 'og:image', origen + META_PREDETERMINADA.imagen],
      ['name', 'twitter:card', 'summary_large_image'],
    ],
  }
}
