import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'
import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { tieneSecciones } from '@/site/documento/seccionesVisibles.ts'
import { RenderSitio } from '@/site/secciones/RenderSitio.tsx'

/** The home page: the restaurant's own design where it has one. */
export function PaginaInicio() {
  const { content, isLoading } = useContenidoEmpresa()
  if (tieneSecciones(content.sitio)) return <RenderSitio sitio={content.sitio} contenido={content} />
  return isLoading ? null : <PantallaProxima titulo="Inicio" />
}
