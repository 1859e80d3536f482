/*
 * Draws a banner from the section's data and style. The given style first passes through
 * estiloEfectivo, and the result decides the background layer and the tone; the tone in turn picks
 * the variant of the button. Alignment and height are still read from the style as it was given.
 */
import { altoBanner } from '@/site/documento/altosSeccion.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import type { EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'
import { esColorHex, tonoSeccion } from '@/site/documento/fondoSeccion.ts'
import { esCta } from '@/site/documento/llamadaAccion.ts'
import { parrafos } from '@/site/documento/parrafos.ts'
import { CapaFondoSeccion } from '@/site/secciones/fondo/CapaFondoSeccion.tsx'
import { BotonCta } from '@/site/secciones/piezas/BotonCta.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { Parrafos } from '@/site/secciones/piezas/Parrafos.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'
import { unirClases } from '@/ui/unirClases.ts'

/** One message over a wide picture, a video or a colour. */
export function SeccionBanner({ datos, estilo = {} }: SeccionProps) {
  const titulo = textoDe(datos.titulo)
  const kicker = textoDe(datos.kicker)
  // The title is required: a picture or a text without one shows nothing.
  if (!titulo) return null
  const efectivo = estiloEfectivo(estilo, textoDe(datos.imagen_url))
  // Without a colour of its own the banner lies on the theme's second colour.
  const sinColor = efectivo.fondo === 'color' && !esColorHex(efectivo.fondo_color)
  // A plain theme background has no colour to measure, so its tone is fixed to 'claro' and the
  // class 'sitio-portada' goes with it.
  const tono = sinColor ? 'claro' : tonoSeccion(efectivo)
  // Anything but 'izquierda' centres, so a style without alignment is centred too.
  const centrado = estilo.alineacion !== 'izquierda'
  return (
    <section
      data-sitio-tono={tono}
      className={unirClases(
        'relative isolate flex items-center overflow-hidden',
        sinColor && 'sitio-portada',
        centrado && 'text-center',
      )}
      style={{ minHeight: altoBanner(estilo.alto) }}
    >
      <CapaFondoSeccion
        estilo={efectivo}
        imagenRespaldo={datos.imagen_url}
        capaPorOmision={efectivo.fondo === 'color' ? 0 : 40}
      />
      <Contenedor className="py-16">
        <div className={unirClases('sitio-aparece max-w-3xl', centrado && 'mx-auto')}>
          {kicker && (
            <p className={unirClases('sitio-kicker mb-4', !centrado && 'sitio-kicker-linea')}>{kicker}</p>
          )}
          <h2 className="sitio-h sitio-h-hero sitio-sombra">{titulo}</h2>
          <Parrafos lineas={parrafos(datos.texto)} className="mt-5 text-lg" />
          {esCta(datos.cta) && (
            <div className="mt-8">
              <BotonCta
                cta={datos.cta}
                texto={textoDe(datos.cta_texto)}
                variante={tono === 'claro' ? 'claro' : 'primario'}
              />
            </div>
          )}
        </div>
      </Contenedor>
    </section>
  )
}

/**
 * Settles which background the banner really has. For example, a style with no fondo and the
 * picture 'a.jpg' becomes fondo 'imagen' with fondo_imagen 'a.jpg', and without a picture it
 * becomes fondo 'color'.
 */
function estiloEfectivo(estilo: EstiloSeccion, imagen: string | undefined): EstiloSeccion {
  // An explicit choice other than 'tema' wins over the picture in the section's data.
  if (estilo.fondo && estilo.fondo !== 'tema') return estilo
  // The spread makes a copy, so the caller's style is not changed, and a fondo_color already in it
  // survives.
  return imagen ? { ...estilo, fondo: 'imagen', fondo_imagen: imagen } : { ...estilo, fondo: 'color' }
}
