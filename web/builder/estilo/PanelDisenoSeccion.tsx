/*
 * Picks the design panel for a section by its type, `DisenoPortada` for `hero` and
 * `FondoDeSeccion` for the rest, and passes its props on unchanged.
 */
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import { DisenoPortada } from '@/builder/estilo/DisenoPortada.tsx'
import { FondoDeSeccion } from '@/builder/estilo/FondoDeSeccion.tsx'
import type { PonerEstilo } from '@/builder/estilo/PonerEstilo.ts'
import type { DatosSeccion } from '@/site/documento/DocumentoSitio.ts'

export interface PanelDisenoSeccionProps {
  readonly seccion: SeccionSitio
  readonly companyId: string
  readonly onEstilo: PonerEstilo
  /**
   * Takes only the fields that change, as in `{ imagen_url }`, not the section's whole data.
   */
  readonly onDatos: (cambio: DatosSeccion) => void
}

/** How one section looks. */
export function PanelDisenoSeccion(props: PanelDisenoSeccionProps) {
  return (
    <div className="grid gap-6">
      {props.seccion.tipo === 'hero' ? <DisenoPortada {...props} /> : <FondoDeSeccion {...props} />}
    </div>
  )
}
