import { Plus } from 'lucide-react'
import { listaDe, textoDe } from '@/site/documento/camposDeDatos.ts'
import { useContextoSitio } from '@/site/secciones/ContextoSitio.ts'
import { AvisoVistaPrevia } from '@/site/secciones/piezas/AvisoVistaPrevia.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'

/** The questions that the restaurant has answered in its texts. */
export function SeccionFaq({ datos }: SeccionProps) {
  const { contenido, preview } = useContextoSitio()
  const preguntas = listaDe(contenido.faq).flatMap(({ q, a }) => {
    const [pregunta, respuesta] = [textoDe(q), textoDe(a)]
    return pregunta && respuesta ? [{ pregunta, respuesta }] : []
  })
  if (preguntas.length === 0 && !preview) return null
  return (
    <section className="sitio-seccion">
      <Contenedor angosto>
        <EncabezadoSeccion
          kicker="Preguntas frecuentes"
          titulo={textoDe(datos.titulo) ?? 'Te ayudamos con gusto'}
          centrado
        />
        <div className="mt-10 grid gap-3">
          {preguntas.map(({ pregunta, respuesta }) => (
            <details key={pregunta} className="sitio-tarjeta group" data-sitio-permitir>
              <summary className="flex min-h-14 cursor-pointer list-none items-center justify-between gap-4 px-5 py-4 font-semibold [&::-webkit-details-marker]:hidden">
                {pregunta}
                <Plus className="size-5 shrink-0 transition-transform group-open:rotate-45" aria-hidden />
              </summary>
              <p className="sitio-texto px-5 pb-5 text-pretty">{respuesta}</p>
            </details>
          ))}
          {preguntas.length === 0 && (
            <AvisoVistaPrevia>Aquí aparecerán las preguntas que respondas en tus textos.</AvisoVistaPrevia>
          )}
        </div>
      </Contenedor>
    </section>
  )
}
