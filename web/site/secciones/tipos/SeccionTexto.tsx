/*
 * Draws a free text in a narrow column: heading, paragraphs and, when the data holds a valid
 * action, one button. Unlike the promotion band, it puts no default action in place of a missing
 * one.
 */
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { esCta } from '@/site/documento/llamadaAccion.ts'
import { parrafos } from '@/site/documento/parrafos.ts'
import { BotonCta } from '@/site/secciones/piezas/BotonCta.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import { Parrafos } from '@/site/secciones/piezas/Parrafos.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'
import { unirClases } from '@/ui/unirClases.ts'

export function SeccionTexto({ datos, estilo }: SeccionProps) {
  const titulo = textoDe(datos.titulo)
  const lineas = parrafos(datos.texto)
  // A title or one paragraph is enough; a kicker or an action alone is not.
  if (!titulo && lineas.length === 0) return null
  // The style may be missing, and then the text is not centred.
  const centrado = estilo?.alineacion === 'centro'
  return (
    <section className="sitio-seccion">
      <Contenedor angosto className={unirClases(centrado && 'text-center')}>
        <EncabezadoSeccion kicker={textoDe(datos.kicker)} titulo={titulo} centrado={centrado} />
        <Parrafos lineas={lineas} className="mt-6" />
        {esCta(datos.cta) && (
          <div className="mt-8">
            <BotonCta cta={datos.cta} texto={textoDe(datos.cta_texto)} />
          </div>
        )}
      </Contenedor>
    </section>
  )
}
