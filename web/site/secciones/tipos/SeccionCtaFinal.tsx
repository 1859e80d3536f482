/*
 * Draws the closing section: a centred title, an optional text and a pair of buttons. An action
 * that esCta rejects becomes 'pedir', and ParCtas then sets the WhatsApp button beside it.
 */
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { esCta } from '@/site/documento/llamadaAccion.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { ParCtas } from '@/site/secciones/piezas/ParCtas.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'

/** The last invitation before the page ends. */
export function SeccionCtaFinal({ datos }: SeccionProps) {
  const titulo = textoDe(datos.titulo)
  const texto = textoDe(datos.texto)
  // The title is what brings the section up; a text or an action alone leaves it out.
  if (!titulo) return null
  return (
    <section className="sitio-seccion sitio-cierre">
      <Contenedor angosto className="text-center">
        <h2 className="sitio-h sitio-h-seccion">{titulo}</h2>
        <span className="sitio-adorno" aria-hidden />
        {texto && <p className="sitio-texto mt-4 text-lg text-pretty">{texto}</p>}
        <div className="mt-8">
          <ParCtas cta={esCta(datos.cta) ? datos.cta : 'pedir'} centrado />
        </div>
      </Contenedor>
    </section>
  )
}
