/*
 * Draws the page's opening in one of three layouts, each with the h1, an optional kicker and
 * subtitle, a picture and a pair of buttons. The layouts read their texts and action through
 * leerHero, so the same fallbacks hold in all three. They differ in how they place the picture and
 * in how much of the section's style they obey.
 */
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { altoPortada } from '@/site/documento/altosSeccion.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import type { DatosSeccion } from '@/site/documento/DocumentoSitio.ts'
import { capaSuperpuesta, focoImagen } from '@/site/documento/fondoSeccion.ts'
import { esCta } from '@/site/documento/llamadaAccion.ts'
import { useImagenSitio } from '@/site/secciones/ContextoSitio.ts'
import { FondoVideo } from '@/site/secciones/fondo/FondoVideo.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { ImagenSitio } from '@/site/secciones/piezas/ImagenSitio.tsx'
import { ParCtas } from '@/site/secciones/piezas/ParCtas.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'
import { unirClases } from '@/ui/unirClases.ts'

/** The page's opening: what the restaurant is, its picture, and the way to the menu. */
export function SeccionHero(props: SeccionProps) {
  // This estilo is the layout's name inside the data, not the estilo prop that carries background
  // and alignment. A missing or unknown name gets the full picture.
  switch (props.datos.estilo) {
    case 'dividido':
      return <HeroDividido {...props} />
    case 'centrado':
      return <HeroCentrado {...props} />
    default:
      return <HeroImagenCompleta {...props} />
  }
}

/**
 * Lays the text over a picture that fills the section. The layers behind it are stacked by their
 * order in the markup: picture, video, colour layer, gradient. Moving one changes what it covers.
 * They sit at a negative z-index, and 'isolate' on the section keeps them from sliding behind the
 * page's own background.
 */
function HeroImagenCompleta({ datos, estilo = {} }: SeccionProps) {
  const { kicker, titulo, subtitulo, cta, alt } = leerHero(datos)
  // Centred only when asked for, unlike the banner, which centres by default.
  const centrado = estilo.alineacion === 'centro'
  // Picture and video share this focus, so both are framed alike. The picture is drawn even when a
  // video is chosen.
  const foco = focoImagen(estilo)
  // Without a value here no colour layer is drawn. The gradient further down is a separate switch:
  // it shows unless degradado is exactly false, so a style that never mentions it has one.
  const capa = capaSuperpuesta(estilo)
  return (
    <section
      data-sitio-tono="claro"
      className="sitio-portada relative isolate flex items-end overflow-hidden"
      style={{ minHeight: altoPortada(estilo.alto) }}
    >
      <div className="absolute inset-0 -z-10">
        <ImagenSitio
          src={datos.imagen_url}
          alt={alt}
          prioridad
          foco={foco}
          sizes="100vw"
          className="absolute inset-0 size-full"
        />
        {estilo.fondo === 'video' && <FondoVideo src={estilo.fondo_video} foco={foco} />}
        {capa && <div className="absolute inset-0" style={capa} />}
        {estilo.degradado !== false && (
          <div className={unirClases('sitio-velo', centrado && 'sitio-velo-centro')} />
        )}
      </div>
      <Contenedor
        className={unirClases(
          'pt-12 pb-28 sm:pt-16 md:pb-16 lg:py-20',
          centrado && 'self-center text-center',
        )}
      >
        <div className={unirClases('sitio-aparece sitio-sombra max-w-3xl', centrado && 'mx-auto')}>
          {kicker && <p className="sitio-kicker mb-4">{kicker}</p>}
          <h1 className="sitio-h sitio-h-hero">{titulo}</h1>
          {subtitulo && (
            <p
              className={unirClases(
                'sitio-texto mt-5 max-w-xl text-lg text-pretty sm:text-xl',
                centrado && 'mx-auto',
              )}
            >
              {subtitulo}
            </p>
          )}
          <div className="mt-8">
            <ParCtas cta={cta} claro centrado={centrado} />
          </div>
        </div>
      </Contenedor>
    </section>
  )
}

/**
 * Sets text and picture side by side from the md breakpoint on; on narrower screens the text comes
 * first and the picture below it. The style serves only for the picture's focus here, so
 * alignment, height, video and gradient settings have no effect.
 */
function HeroDividido({ datos, estilo = {} }: SeccionProps) {
  const { kicker, titulo, subtitulo, cta, alt } = leerHero(datos)
  return (
    <section className="py-10 sm:py-14 lg:py-16">
      <Contenedor className="grid items-center gap-10 md:grid-cols-2 lg:gap-16">
        <div className="sitio-aparece">
          {kicker && <p className="sitio-kicker sitio-kicker-linea mb-4">{kicker}</p>}
          <h1 className="sitio-h sitio-h-hero">{titulo}</h1>
          {subtitulo && <p className="sitio-texto mt-5 max-w-lg text-lg text-pretty">{subtitulo}</p>}
          <div className="mt-8">
            <ParCtas cta={cta} />
          </div>
        </div>
        <div className="sitio-marco">
          <ImagenSitio
            src={datos.imagen_url}
            alt={alt}
            prioridad
            foco={focoImagen(estilo)}
            sizes="(min-width: 768px) 48vw, 100vw"
            className="sitio-r-lg aspect-[4/3] md:aspect-[4/5]"
          />
        </div>
      </Contenedor>
    </section>
  )
}

/**
 * Stacks centred text above a wide picture. As in the divided layout, the style is used just for
 * the picture's focus, and the text is centred whatever the alignment says.
 */
function HeroCentrado({ datos, estilo = {} }: SeccionProps) {
  const { kicker, titulo, subtitulo, cta, alt } = leerHero(datos)
  // Asks beforehand whether the picture resolves, so that without one neither the image nor its
  // top margin takes up room.
  const hayImagen = useImagenSitio(datos.imagen_url) !== null
  return (
    <section className="sitio-resplandor py-16 sm:py-24">
      <Contenedor className="text-center">
        <div className="sitio-aparece mx-auto max-w-3xl">
          {kicker && <p className="sitio-kicker mb-4">{kicker}</p>}
          <h1 className="sitio-h sitio-h-hero">{titulo}</h1>
          <span className="sitio-adorno" aria-hidden />
          {subtitulo && <p className="sitio-texto mx-auto mt-5 max-w-xl text-lg text-pretty">{subtitulo}</p>}
          <div className="mt-8">
            <ParCtas cta={cta} centrado />
          </div>
        </div>
        {hayImagen && (
          <ImagenSitio
            src={datos.imagen_url}
            alt={alt}
            aspecto="16 / 8"
            prioridad
            foco={focoImagen(estilo)}
            sizes="(min-width: 1152px) 1100px, 100vw"
            className="sitio-r-lg mt-14"
          />
        )}
      </Contenedor>
    </section>
  )
}

/**
 * Reads the data once for the three layouts and fills the gaps. A missing title becomes the
 * company's name, so the h1 does not depend on the section being filled in. An action that esCta
 * rejects becomes 'menu', and ParCtas then adds WhatsApp as the second button. The alt text is
 * built from the company's name, not from the title.
 */
function leerHero(datos: DatosSeccion) {
  return {
    kicker: textoDe(datos.kicker),
    titulo: textoDe(datos.titulo) ?? nombreEmpresa(),
    subtitulo: textoDe(datos.subtitulo),
    cta: esCta(datos.cta) ? datos.cta : 'menu',
    alt: `Platillos de ${nombreEmpresa('nuestro restaurante')}`,
  } as const
}
