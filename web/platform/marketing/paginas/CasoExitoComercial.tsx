/*
 * Renders the success story of one restaurant as five sections in a fixed order: cover, quotation,
 * achievements, timeline and closing call. Nearly all the facts come from `CASO_EXITO`, so the
 * title, the cover and the timeline agree with one another. The sections take no props; they read
 * the constants of this module directly. The cover links down to the timeline by its id, and the
 * timeline ends with the award that the cover announces.
 */
import { clsx } from 'clsx'
import { ArrowDown, Award, ExternalLink, Quote } from 'lucide-react'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { BotonEnlace } from '@/platform/marketing/bloques/BotonEnlace.tsx'
import { EtiquetaPildora } from '@/platform/marketing/bloques/EtiquetaPildora.tsx'
import { FotoCaso } from '@/platform/marketing/bloques/FotoCaso.tsx'
import { InsigniaReconocimiento } from '@/platform/marketing/bloques/InsigniaReconocimiento.tsx'
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { CASO_EXITO, CIFRAS_CASO } from '@/platform/marketing/contenido/datosDeMuestra.ts'
import { LLAMADAS_ACCION } from '@/platform/marketing/contenido/navegacionSitio.ts'
import { useDesdeElInicio } from '@/platform/marketing/paginas/useIrAlAncla.ts'

/**
 * Read once when the module loads and shared by the page's metadata, several sections and
 * `sinCiudad`. Fields used in a single place are read from `CASO_EXITO` there.
 */
const { nombre, ciudad, inicio, premio, premioEvento } = CASO_EXITO

export function CasoExitoComercial() {
  // The restaurant's name, starting date and award are filled in from the data, but the sentences
  // around them are fixed. A new value has to fit the grammar of "Desde …" and "reconocido como
  // …".
  useMetaPagina({
    titulo: `Caso de éxito: ${nombre} | Tavrix`,
    descripcion: `Desde ${inicio}, ${nombre} construyó su propio punto de venta, que hoy es Tavrix, y fue reconocido como ${premio}.`,
  })
  useDesdeElInicio()
  return (
    <main>
      <Portada />
      <Cita />
      <Logros />
      <Cronologia />
      <Cierre />
    </main>
  )
}

/**
 * The link "Ver cómo se construyó" is a plain anchor to `#cronologia`, so it stops working if the
 * id in `Cronologia` changes. In the list of figures, the label is written twice: the hidden `dt`
 * gives it to screen readers ahead of the number, and the visible copy below the number is
 * `aria-hidden` so it is not read again. The number itself is the React key, so two figures may
 * not share the same value.
 */
function Portada() {
  return (
    <section className="sobre-oscuro overflow-hidden bg-noche text-white">
      <div className="mx-auto grid max-w-7xl items-center gap-16 px-5 py-14 sm:px-8 lg:grid-cols-[1.35fr_1fr] lg:py-16">
        <AparecerAlDesplazar inmediato>
          <p className="flex flex-wrap items-center gap-x-5 gap-y-3">
            <img src={CASO_EXITO.logo} alt={nombre} width={126} height={48} />
            <span aria-hidden className="hidden h-8 w-px bg-white/30 sm:block" />
            <span className="text-white/75">Caso de éxito · {ciudad}</span>
          </p>
          <h1 className="rotulo-grande mt-8">
            Tavrix nació en la cocina de <em className="text-brasa not-italic">{nombre}</em>
          </h1>
          <p className="mt-7 max-w-[56ch] text-lg text-white/75 leading-relaxed">
            Desde {inicio}, cada función de Tavrix se probó primero en el servicio diario de {nombre}. Hoy el
            restaurante lleva todos sus canales en un solo sistema y fue reconocido como {premio}.
          </p>
          <dl className="mt-10 grid grid-cols-3 gap-4 border-white/20 border-y py-6 sm:gap-8">
            {CIFRAS_CASO.map(({ valor, etiqueta }) => (
              <div key={valor}>
                <dt className="sr-only">{etiqueta}</dt>
                <dd>
                  <strong className="block font-display font-extrabold text-3xl tracking-tight [word-spacing:0.08em] sm:text-4xl">
                    {valor}
                  </strong>
                  <span aria-hidden className="mt-1.5 block text-sm text-white/75 leading-snug">
                    {etiqueta}
                  </span>
                </dd>
              </div>
            ))}
          </dl>
          <div className="mt-10 flex flex-wrap items-center gap-x-8 gap-y-4">
            <BotonEnlace a="/registro" grande>
              {LLAMADAS_ACCION.principal}
            </BotonEnlace>
            <a
              href="#cronologia"
              className="group inline-flex min-h-11 items-center gap-2 font-semibold underline-offset-4 hover:underline"
            >
              Ver cómo se construyó
              <ArrowDown aria-hidden className="size-5 transition-transform group-hover:translate-y-1" />
            </a>
          </div>
        </AparecerAlDesplazar>
        <AparecerAlDesplazar inmediato className="mx-auto w-full max-w-md">
          <figure className="relative">
            <div className="relative">
              <div
                aria-hidden
                className="absolute inset-0 translate-x-3 translate-y-3 sm:translate-x-4 sm:translate-y-4 rounded-3xl bg-brasa"
              />
              <FotoCaso prioridad className="relative" />
            </div>
            <div className="absolute -top-6 right-0 sm:-right-6">
              <InsigniaReconocimiento claro />
            </div>
            <figcaption className="mt-9 text-sm text-white/75">
              El equipo de {nombre} en los {premioEvento}.
            </figcaption>
          </figure>
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}

/**
 * The quotation marks are part of the markup, so `CASO_EXITO.cita` has to be stored without its
 * own.
 */
function Cita() {
  return (
    <section className="mx-auto max-w-5xl px-5 py-20 sm:px-8 lg:py-32">
      <AparecerAlDesplazar>
        <figure>
          <Quote aria-hidden className="size-12 fill-brasa text-brasa" />
          <blockquote className="rotulo mt-6 text-noche">“{CASO_EXITO.cita}”</blockquote>
          <figcaption className="mt-8">
            <strong className="block text-lg">{CASO_EXITO.citaAutor}</strong>
            <span className="text-muted-foreground text-sm">{CASO_EXITO.citaPuesto}</span>
          </figcaption>
        </figure>
      </AparecerAlDesplazar>
    </section>
  )
}

/**
 * Position in the data decides the look: the entry at index 0 gets the medal, the award colour and
 * the full width of three columns, and the rest become plain white cards. With four entries, that
 * makes one wide card above a row of three. Reordering `logros` therefore changes which
 * achievement stands out. The delays grow by 80 per card: 0, 80, 160, 240.
 */
function Logros() {
  return (
    <section className="bg-niebla">
      <div className="mx-auto max-w-7xl px-5 py-20 sm:px-8 lg:py-28">
        <AparecerAlDesplazar>
          <EtiquetaPildora>Lo que logramos</EtiquetaPildora>
          <h2 className="rotulo mt-5 text-noche">Más de un año de operación real</h2>
        </AparecerAlDesplazar>
        <div className="mt-12 grid gap-5 md:grid-cols-3">
          {CASO_EXITO.logros.map(({ titulo, texto }, lugar) => (
            <AparecerAlDesplazar
              key={titulo}
              delay={80 * lugar}
              className={clsx(
                'rounded-3xl p-7',
                lugar === 0 ? 'bg-premio text-white sm:p-10 md:col-span-3' : 'bg-white',
              )}
            >
              {lugar === 0 && <Award aria-hidden className="size-12" strokeWidth={1.5} />}
              <h3 className={lugar === 0 ? 'rotulo mt-6' : 'rotulo-chico text-noche'}>{titulo}</h3>
              <p
                className={clsx('mt-2.5 leading-relaxed', lugar === 0 ? 'text-lg' : 'text-muted-foreground')}
              >
                {texto}
              </p>
            </AparecerAlDesplazar>
          ))}
        </div>
      </div>
    </section>
  )
}

/**
 * Each milestone draws its own piece of the vertical line with `before:`, down to the bottom of
 * its item, so the pieces join up and end at the award, which draws none. At the default 4 px
 * spacing step everything is centred 19 px from the left: the line at 18 plus half of 2, the dots
 * at 12 plus half of 14, the medal at half of 38. Moving one means moving the others. The heading
 * column needs `self-start` to stick, since a stretched grid item would have no room to travel.
 */
function Cronologia() {
  // The last milestone gets the accent colour on its dot: with five, that is index 4. The award
  // entry is written by hand after the list, so it is not part of this count and is shown even
  // when `hitos` is empty.
  const { hitos } = CASO_EXITO
  return (
    <section
      id="cronologia"
      className="mx-auto grid max-w-7xl scroll-mt-18 gap-12 px-5 py-20 sm:px-8 lg:grid-cols-[1fr_1.3fr] lg:gap-20 lg:py-28"
    >
      <AparecerAlDesplazar className="lg:sticky lg:top-28 lg:self-start">
        <EtiquetaPildora>Cronología</EtiquetaPildora>
        <h2 className="rotulo mt-5 text-noche">Del primer ticket a Tavrix</h2>
        <p className="mt-4 text-lg text-muted-foreground">
          Cada etapa respondió a un problema real del restaurante.
        </p>
      </AparecerAlDesplazar>
      <ol>
        {hitos.map(({ fecha, titulo, texto }, lugar) => (
          <li
            key={titulo}
            className="relative pb-10 pl-16 before:absolute before:top-2 before:bottom-0 before:left-4.5 before:w-0.5 before:bg-border"
          >
            <span
              aria-hidden
              className={clsx(
                'absolute top-1 left-3 size-3.5 rounded-full ring-4 ring-white',
                lugar === hitos.length - 1 ? 'bg-brasa' : 'bg-marino',
              )}
            />
            <AparecerAlDesplazar delay={60 * lugar}>
              <Etapa fecha={fecha} titulo={titulo} texto={texto} />
            </AparecerAlDesplazar>
          </li>
        ))}
        <li className="relative pl-16">
          <span
            aria-hidden
            className="absolute -top-1.5 left-0 grid size-9.5 place-content-center rounded-full bg-premio text-white ring-4 ring-white"
          >
            <Award className="size-5" />
          </span>
          <AparecerAlDesplazar>
            <Etapa
              fecha="2026"
              titulo={premio}
              texto={`${nombre} recibe el reconocimiento al ${sinCiudad(premio)} en los ${premioEvento}.`}
            />
          </AparecerAlDesplazar>
        </li>
      </ol>
    </section>
  )
}

/**
 * Shared by the mapped milestones and the fixed award entry, so both keep the same text layout. It
 * returns a fragment because the caller supplies the list item, the marker and the animated
 * wrapper.
 */
function Etapa({
  fecha,
  titulo,
  texto,
}: {
  /**
   * Shown as it comes and never parsed, so any wording works, such as the plain "2026" of the
   * award.
   */
  readonly fecha: string
  readonly titulo: string
  readonly texto: string
}) {
  return (
    <>
      <p className="font-semibold text-muted-foreground text-xs uppercase tracking-[0.12em]">{fecha}</p>
      <h3 className="rotulo-chico mt-1.5 text-noche">{titulo}</h3>
      <p className="mt-2 text-muted-foreground leading-relaxed">{texto}</p>
    </>
  )
}

/**
 * Shortens the award's name for the sentence in the last timeline entry, whose heading already
 * gives it in full. If `ciudad` were "Lima", "Mejor barra de Lima" would lose its last 8
 * characters and become "Mejor barra".
 */
function sinCiudad(distincion: string): string {
  // The fixed " de " means this is never empty, which matters below: a `slice(0, -0)` would return
  // no text at all.
  const final = ` de ${ciudad}`
  // Only an exact ending is removed, accents and capitals included. A city in the middle of the
  // name stays, and a name without it comes back unchanged.
  return distincion.endsWith(final) ? distincion.slice(0, -final.length) : distincion
}

/**
 * The button to the restaurant's own site opens a new tab, so the visitor keeps this page;
 * `noopener noreferrer` gives that site neither a handle on this window nor the referring address.
 */
function Cierre() {
  return (
    <section className="mx-auto max-w-7xl px-5 pb-20 sm:px-8 lg:pb-28">
      <AparecerAlDesplazar className="sobre-oscuro rounded-4xl bg-noche px-6 py-16 text-center text-white sm:px-12 lg:py-24">
        <h2 className="rotulo">Las mismas herramientas, para tu restaurante</h2>
        <p className="mt-5 text-lg text-white/75">
          Todo lo que llevó a {nombre} a crecer ahora está en Tavrix.
        </p>
        <div className="mt-10 flex flex-wrap justify-center gap-3">
          <BotonEnlace a="/registro" grande>
            {LLAMADAS_ACCION.cierre}
          </BotonEnlace>
          <BotonEnlace
            a={CASO_EXITO.sitio}
            target="_blank"
            rel="noopener noreferrer"
            variante="contornoClaro"
            grande
          >
            Visitar {nombre}
            <ExternalLink aria-hidden />
          </BotonEnlace>
        </div>
      </AparecerAlDesplazar>
    </section>
  )
}
