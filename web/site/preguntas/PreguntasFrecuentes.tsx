/*
 * Gathers the company, its contact data, its edited content and its branches, and makes one list
 * of questions from them. That list is both drawn and handed to `usePublicarPreguntas`, so the two
 * cannot differ. While the branches load, only the restaurant's own questions can appear.
 */
import { useMemo } from 'react'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { ListaPreguntas } from '@/site/preguntas/ListaPreguntas.tsx'
import { preguntasAutomaticas } from '@/site/preguntas/preguntasAutomaticas.ts'
import { preguntasDelSitio } from '@/site/preguntas/preguntasDelSitio.ts'
import { usePublicarPreguntas } from '@/site/preguntas/usePublicarPreguntas.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import { useSucursalesPublicas } from '@/site/sucursales/useSucursalesPublicas.ts'

/** What guests ask: the restaurant's own answers, and those that follow from what is known of it. */
export function PreguntasFrecuentes({ titulo }: { readonly titulo?: string | undefined }) {
  const { company, contact } = useTenant()
  const { faq, faq_auto } = useContenidoEmpresa().content
  const { sucursales, cargando } = useSucursalesPublicas()
  // The company may be missing; an empty name keeps the texts free of "undefined".
  const { name = '' } = company ?? {}
  // An empty city simply leaves the place out of the question about delivery.
  const { city = '', whatsapp } = contact
  const preguntas = useMemo(() => {
    // The branches' questions come before the others, which would move away from under a finger.
    const automaticas = cargando ? [] : preguntasAutomaticas(sucursales, name, city, Boolean(whatsapp))
    // `faq_auto` is passed on only when it is exactly false: unset counts as wanting the automatic
    // questions.
    return preguntasDelSitio({ ...(faq && { faq }), ...(faq_auto === false && { faq_auto }) }, automaticas)
  }, [faq, faq_auto, sucursales, cargando, name, city, whatsapp])
  usePublicarPreguntas(preguntas)
  return (
    <Contenedor angosto className="pb-16 sm:pb-20">
      <EncabezadoSeccion kicker="Preguntas frecuentes" titulo={titulo ?? 'Te ayudamos con gusto'} centrado />
      <ListaPreguntas preguntas={preguntas} />
    </Contenedor>
  )
}
