import { urlFotoAncho } from '@/core/imagenes/fotoSitio.ts'
import { resolverImagenSitio } from '@/site/documento/imagenSitio.ts'

/** Where the editor shows a design's photo, small; null for one that is not on the site yet. */
export function fotoVisible(valor: unknown): string | null {
  const url = resolverImagenSitio(valor)
  return url && urlFotoAncho(url, 640)
}
