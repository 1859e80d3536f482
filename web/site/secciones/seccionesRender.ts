import type { ComponentType } from 'react'
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'
import type { DatosSeccion, EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'
import { SeccionDeTextos } from '@/site/secciones/SeccionDeTextos.tsx'

export interface SeccionProps {
  readonly datos: DatosSeccion
  readonly estilo: EstiloSeccion | undefined
}

/** What draws each type of section. */
export const SECCIONES_RENDER: Readonly<Record<TipoSeccion, ComponentType<SeccionProps>>> = {
  hero: SeccionDeTextos,
  propuesta: SeccionDeTextos,
  destacados: SeccionDeTextos,
  historia: SeccionDeTextos,
  galeria: SeccionDeTextos,
  menu_preview: SeccionDeTextos,
  promocion: SeccionDeTextos,
  resenas: SeccionDeTextos,
  faq: SeccionDeTextos,
  ubicacion: SeccionDeTextos,
  cta_final: SeccionDeTextos,
  texto: SeccionDeTextos,
  banner: SeccionDeTextos,
}
