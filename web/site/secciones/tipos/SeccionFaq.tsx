/*
 * Shows the frequent questions from one of two sources. In the preview, the questions found in the
 * site's content go to ListaPreguntas under a heading built here. In the other cases
 * PreguntasFrecuentes takes over and gets just the title.
 */
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { ListaPreguntas } from '@/site/preguntas/ListaPreguntas.tsx'
import { PreguntasFrecuentes } from '@/site/preguntas/PreguntasFrecuentes.tsx'
import { preguntasPropias } from '@/site/preguntas/preguntasDelSitio.ts'
import { useContextoSitio } from '@/site/secciones/ContextoSitio.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'

/** In the editor the questions that are being written show, not yet the published ones. */
export function SeccionFaq({ datos }: SeccionProps) {
  const { contenido, preview } = useContextoSitio()
  const titulo = textoDe(datos.titulo)
  // Outside the preview this stays empty, which leads to PreguntasFrecuentes. A preview whose
  // content has no questions yet takes the same way.
  const propias = preview ? preguntasPropias(contenido) : []
  return (
    <section className="pt-16 sm:pt-20">
      {propias.length > 0 ? (
        <Contenedor angosto className="pb-16 sm:pb-20">
          <EncabezadoSeccion
            kicker="Preguntas frecuentes"
            titulo={titulo ?? 'Te ayudamos con gusto'}
            centrado
          />
          <ListaPreguntas preguntas={propias} />
        </Contenedor>
      ) : (
        <PreguntasFrecuentes titulo={titulo} />
      )}
    </section>
  )
}
