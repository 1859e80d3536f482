import type { DatosSeccion, EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'

/** What every section's component is given. */
export interface SeccionProps {
  readonly datos: DatosSeccion
  readonly estilo: EstiloSeccion | undefined
}
