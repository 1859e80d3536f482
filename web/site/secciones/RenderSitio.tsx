/*
 * Turns a design into a page: `seccionesVisibles` yields the sections to draw, and
 * `SECCIONES_RENDER` gives the component for each one's type. The error boundary encloses
 * background and content alike, so a failure in either removes both, while the outer element with
 * its attributes remains. Preview flag, content and image resolver travel by context instead of as
 * props.
 */
import { memo, useMemo } from 'react'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import type { DocumentoSitio } from '@/site/documento/DocumentoSitio.ts'
import type { ResolverImagen } from '@/site/documento/imagenSitio.ts'
import { type SeccionVisible, seccionesVisibles } from '@/site/documento/seccionesVisibles.ts'
import { ContextoSitio } from '@/site/secciones/ContextoSitio.ts'
import { FondoSeccion } from '@/site/secciones/fondo/FondoSeccion.tsx'
import { LimiteErrorSeccion } from '@/site/secciones/LimiteErrorSeccion.tsx'
import { SECCIONES_CON_FONDO_PROPIO, SECCIONES_RENDER } from '@/site/secciones/seccionesRender.ts'
import '@/site/secciones/sitio.css'

interface RenderSitioProps {
  readonly sitio: DocumentoSitio
  readonly contenido: ContenidoEmpresa
  readonly preview?: boolean
  readonly resolverImagen?: ResolverImagen
}

/** Draws a restaurant's design. The attributes are how the editor finds a section again. */
export function RenderSitio({ sitio, contenido, preview = false, resolverImagen }: RenderSitioProps) {
  // Kept the same object while its parts are the same. A new context value redraws its readers
  // even inside a memoised section.
  const valor = useMemo(() => ({ preview, contenido, resolverImagen }), [preview, contenido, resolverImagen])
  return (
    <ContextoSitio value={valor}>
      <div className="sitio" data-sitio-render>
        {seccionesVisibles(sitio).map(({ id, seccion, estilo }) => (
          <SeccionEnPagina key={id} id={id} seccion={seccion} estilo={estilo} />
        ))}
      </div>
    </ContextoSitio>
  )
}

/** Drawn again only when it changes itself: in the editor every letter makes a new design. */
const SeccionEnPagina = memo(({ id, seccion, estilo }: SeccionVisible) => {
  const Render = SECCIONES_RENDER[seccion.tipo]
  // These types lay their background themselves and still receive `estilo` below; passing it here
  // too would draw the background twice.
  const fondo = SECCIONES_CON_FONDO_PROPIO.has(seccion.tipo) ? undefined : estilo
  return (
    <div id={`seccion-${id}`} data-sitio-seccion={id} data-sitio-tipo={seccion.tipo}>
      <LimiteErrorSeccion id={id}>
        <FondoSeccion estilo={fondo}>
          <Render datos={seccion.datos} estilo={estilo} />
        </FondoSeccion>
      </LimiteErrorSeccion>
    </div>
  )
})
