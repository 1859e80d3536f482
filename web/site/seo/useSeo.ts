import { useEffect } from 'react'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { fijarCanonica } from '@/core/pantalla/fijarCanonica.ts'
import { fijarMeta } from '@/core/pantalla/fijarMeta.ts'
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
  useEffect(() => {
    const { titulo, etiquetas, canonica } = metadatos(
      { title, description, path, image },
      { nombre, descripcion, imagen, origen: window.location.origin },
    )
    document.title = titulo
    for (const [atributo, clave, contenido] of etiquetas) fijarMeta(atributo, clave, contenido)
    if (canonica) fijarCanonica(canonica)
  }, [title, description, path, image, nombre, descripcion, imagen])
}
