import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { tieneSecciones } from '@/site/documento/seccionesVisibles.ts'
import { InicioPropio } from '@/site/inicio/InicioPropio.tsx'
import { RenderSitio } from '@/site/secciones/RenderSitio.tsx'
import { seoDePagina } from '@/site/seo/seoDePagina.ts'
import { useSeo } from '@/site/seo/useSeo.ts'

/** The home page: the restaurant's own design where it has one. */
export default function PaginaInicio() {
  const { content, isLoading } = useContenidoEmpresa()
  useSeo(seoDePagina('/', content))
  // An empty place as tall as the page that comes, so that the foot does not jump.
  if (isLoading) return <div className="h-dvh" />
  return tieneSecciones(content.sitio) ? (
    <RenderSitio sitio={content.sitio} contenido={content} />
  ) : (
    <InicioPropio hero={content.hero} />
  )
}
