/*
 * Joins a page's own metadata with the restaurant's name, description and picture, and writes the
 * result to the document after rendering.
 */
import { useEffect } from 'react'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { fijarMetadatos } from '@/core/pantalla/fijarMetadatos.ts'
import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { metadatos, type OpcionesSeo } from '@/site/seo/metadatos.ts'

/** Names the page to search engines and in shared links; the next page writes its own over it. */
export function useSeo({ title, description, path, image }: OpcionesSeo): void {
  const { company, branding } = useTenant()
  const { seo } = useContenidoEmpresa().content
  const nombre = company?.name
  const descripcion = textoDe(seo?.description)
  const imagen = textoDe(seo?.og_image_url) ?? branding.logo_url
  // Depends on the single values, not on the options object: callers may pass a new one at each
  // render, which would run the effect every time.
  useEffect(() => {
    const { origin: origen } = window.location
    fijarMetadatos(metadatos({ title, description, path, image }, { nombre, descripcion, imagen, origen }))
  }, [title, description, path, image, nombre, descripcion, imagen])
}
