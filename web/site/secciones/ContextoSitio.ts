/*
 * Hands the preview flag, the content and the image resolver from `RenderSitio` down to the pieces
 * inside a section, which read them through hooks. Outside a provider they get a visitor's view
 * with empty content and no resolver.
 */
import { createContext, use } from 'react'
import { CONTENIDO_VACIO, type ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { type ResolverImagen, resolverImagenSitio } from '@/site/documento/imagenSitio.ts'

interface ValorSitio {
  /** In the editor: empty sections tell what will stand there. */
  readonly preview: boolean
  readonly contenido: ContenidoEmpresa
  readonly resolverImagen?: ResolverImagen
}

export const ContextoSitio = createContext<ValorSitio>({ preview: false, contenido: CONTENIDO_VACIO })

export function useContextoSitio(): ValorSitio {
  return use(ContextoSitio)
}

export function useImagenSitio(referencia: unknown): string | null {
  return resolverImagenSitio(referencia, useContextoSitio().resolverImagen)
}
