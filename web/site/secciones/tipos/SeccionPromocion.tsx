/*
 * Draws a promotion band with a title, an optional text and a single inverted button. An action
 * that esCta rejects becomes 'menu', so the band has a button in any case, unlike the banner,
 * which leaves its button out.
 */
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { esCta } from '@/site/documento/llamadaAccion.ts'
import { BotonCta } from '@/site/secciones/piezas/BotonCta.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'

/** A band in the restaurant's main colour. */
export function SeccionPromocion({ datos }: SeccionProps) {
  const titulo = textoDe(datos.titulo)
  const texto = textoDe(datos.texto)
  // Without a title the whole band is left out, even if it has a text or an action.
  if (!titulo) return null
  return (
    <section className="sitio-promocion">
      <Contenedor className="flex flex-wrap items-center justify-between gap-x-12 gap-y-8 py-14 sm:py-20">
        <div className="max-w-2xl">
          <p className="sitio-kicker mb-3">Promoción</p>
          <h2 className="sitio-h sitio-h-seccion">{titulo}</h2>
          {texto && <p className="sitio-texto mt-4 text-lg text-pretty">{texto}</p>}
        </div>
        <BotonCta
          cta={esCta(datos.cta) ? datos.cta : 'menu'}
          texto={textoDe(datos.cta_texto)}
          variante="invertido"
        />
      </Contenedor>
    </section>
  )
}
