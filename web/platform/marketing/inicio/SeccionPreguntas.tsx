/*
 * Shows the frequent questions under a centred heading, passing the shared list to the accordion
 * as it stands. Texts and order are changed in that list, not here. The section's id lets links
 * jump to it.
 */
import { AcordeonPreguntas } from '@/platform/marketing/bloques/AcordeonPreguntas.tsx'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { EncabezadoSeccion } from '@/platform/marketing/bloques/EncabezadoSeccion.tsx'
import { PREGUNTAS_INICIO } from '@/platform/marketing/contenido/preguntasPlataforma.ts'

export function SeccionPreguntas() {
  return (
    <section id="preguntas" className="mx-auto max-w-4xl scroll-mt-18 px-5 py-20 sm:px-8 lg:py-32">
      <EncabezadoSeccion centro etiqueta="Preguntas frecuentes" titulo="Lo que más nos preguntan" />
      <AparecerAlDesplazar className="mt-12">
        <AcordeonPreguntas preguntas={PREGUNTAS_INICIO} />
      </AparecerAlDesplazar>
    </section>
  )
}
