/*
 * Draws the revision as a site inside a frame of the given width, using its theme, sections and
 * texts; `marca` is not read. The width is also the frame's key, so changing device mounts a new
 * frame.
 */
import { useMemo } from 'react'
import { MarcoVista } from '@/builder/editor/MarcoVista.tsx'
import type { RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import type { ResolverImagen } from '@/site/documento/imagenSitio.ts'
import { VistaSitio } from '@/site/secciones/VistaSitio.tsx'

interface VistaPreviaRevisionProps {
  readonly revision: RevisionIA
  readonly resolverImagen: ResolverImagen
  /** Of the device that is imitated, in pixels. */
  readonly ancho: number
}

export function VistaPreviaRevision({
  revision: { tema, secciones, contenido },
  resolverImagen,
  ancho,
}: VistaPreviaRevisionProps) {
  // Keeps the same object until the theme or the sections change, so an edit of the texts alone
  // does not hand `VistaSitio` a new `sitio`.
  const sitio = useMemo(() => ({ version: 1, tema, secciones }), [tema, secciones])
  return (
    <MarcoVista key={ancho} ancho={ancho} titulo="Vista previa de tu sitio">
      <VistaSitio sitio={sitio} contenido={contenido} resolverImagen={resolverImagen} className="min-h-dvh" />
    </MarcoVista>
  )
}
