/*
 * Draws the public features page: a dark opening band, a section for each entry of GRUPOS_MODULOS,
 * a band of devices and a closing call to sign up. The wording of groups and modules comes from
 * the content tables, so a module added to MODULOS_PLATAFORMA shows in its group's grid and in the
 * count of the opening without a change here. Groups and modules are joined by the group's id,
 * which is at the same time the visible label and the tail of the section's anchor. No component
 * here keeps state of its own; data runs down through props.
 */
import { clsx } from 'clsx'
import { ArrowRight, Check } from 'lucide-react'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { BotonEnlace } from '@/platform/marketing/bloques/BotonEnlace.tsx'
import { EtiquetaPildora } from '@/platform/marketing/bloques/EtiquetaPildora.tsx'
import { PuntoFuerte } from '@/platform/marketing/bloques/PuntoFuerte.tsx'
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { META_PAGINAS } from '@/platform/marketing/contenido/metaPaginas.ts'
import { GRUPOS_MODULOS, MODULOS_PLATAFORMA } from '@/platform/marketing/contenido/modulosPlataforma.ts'
import { LLAMADAS_ACCION } from '@/platform/marketing/contenido/navegacionSitio.ts'
import { DISPOSITIVOS_PLATAFORMA } from '@/platform/marketing/contenido/ofertaPlataforma.ts'
import { RecorridoVenta } from '@/platform/marketing/paginas/RecorridoVenta.tsx'
import { useIrAlAncla } from '@/platform/marketing/paginas/useIrAlAncla.ts'

export function FuncionesComercial() {
  useMetaPagina(META_PAGINAS['/funciones'])
  // Finds its target by element id, so it leans on the ids that SeccionGrupo and TarjetaModulo
  // write. Its effect runs once the whole page is in the document, which is why the lookup can be
  // made from here.
  useIrAlAncla()
  // The tint goes by place and not by group: places 0 and 2 stay plain, 1 and 3 are tinted, so the
  // stripes survive a new order of the groups.
  return (
    <main>
      <Portada />
      {GRUPOS_MODULOS.map((grupo, lugar) => (
        <SeccionGrupo key={grupo.id} grupo={grupo} sombreada={lugar % 2 === 1} />
      ))}
      <Dispositivos />
      <section className="mx-auto max-w-3xl px-5 py-24 text-center sm:px-8 lg:py-32">
        <AparecerAlDesplazar>
          <h2 className="rotulo text-noche">Pruébalo en tu próximo turno</h2>
          <p className="mt-5 text-lg text-muted-foreground">
            Crea tu cuenta, sube tu menú y cobra tu primera orden hoy mismo.
          </p>
          <BotonEnlace a="/registro" className="mt-9" grande>
            {LLAMADAS_ACCION.principal}
            <ArrowRight aria-hidden />
          </BotonEnlace>
        </AparecerAlDesplazar>
      </section>
    </main>
  )
}

/**
 * The number in the text is the length of the whole module table, not a sum over the sections.
 * Each link is `#grupo-` plus the group's id and has to match the id that SeccionGrupo builds;
 * change both together. Below the `lg` width the drawing of the sale is hidden and the text stands
 * alone.
 */
function Portada() {
  return (
    <section className="sobre-oscuro overflow-hidden bg-noche text-white">
      <AparecerAlDesplazar
        inmediato
        className="mx-auto grid max-w-7xl items-center gap-16 px-5 pt-16 pb-14 sm:px-8 lg:grid-cols-[1.25fr_1fr] lg:pt-20 lg:pb-24"
      >
        <div>
          <EtiquetaPildora oscuro>Funciones</EtiquetaPildora>
          <h1 className="rotulo-grande mt-6">Todo lo que hace Tavrix por tu restaurante</h1>
          <p className="mt-7 max-w-[60ch] text-lg text-white/75 leading-relaxed">
            {MODULOS_PLATAFORMA.length} módulos conectados entre sí: lo que pasa en la caja llega a la cocina,
            al inventario y a tus reportes al instante.
          </p>
          <nav aria-label="Grupos de funciones" className="mt-10 flex flex-wrap gap-2.5">
            {GRUPOS_MODULOS.map(({ id }) => (
              <a
                key={id}
                href={`#grupo-${id}`}
                className="inline-flex min-h-11 items-center rounded-full border border-white/25 px-5 font-semibold transition-colors hover:border-brasa hover:bg-brasa hover:text-noche"
              >
                {id}
              </a>
            ))}
          </nav>
        </div>
        <RecorridoVenta className="hidden lg:grid" />
      </AparecerAlDesplazar>
    </section>
  )
}

interface SeccionGrupoProps {
  /**
   * Typed from the table itself, so a field added there is known here without a second
   * declaration.
   */
  readonly grupo: (typeof GRUPOS_MODULOS)[number]
  readonly sombreada: boolean
}

function SeccionGrupo({ grupo, sombreada }: SeccionGrupoProps) {
  // The module's own group is renamed `suyo` because `grupo` is already the prop. The filter keeps
  // the order of the table, and a group that no module names leaves its heading over an empty
  // grid.
  const modulos = MODULOS_PLATAFORMA.filter(({ grupo: suyo }) => suyo === grupo.id)
  // The delay follows the two columns: with five modules the cards wait 0, 80, 0, 80 and 0, so the
  // right one of a pair comes after the left. The fifth is both last and odd, and spans the row.
  return (
    <section id={`grupo-${grupo.id}`} className={clsx('scroll-mt-18', sombreada && 'bg-niebla')}>
      <div className="mx-auto max-w-7xl px-5 py-20 sm:px-8 lg:py-28">
        <AparecerAlDesplazar className="max-w-3xl">
          <p className="font-semibold text-enfasis text-sm uppercase tracking-[0.12em]">{grupo.id}</p>
          <h2 className="rotulo mt-3 text-noche">{grupo.titulo}</h2>
          <p className="mt-4 text-lg text-muted-foreground">{grupo.texto}</p>
        </AparecerAlDesplazar>
        <div className="mt-12 grid gap-5 lg:grid-cols-2">
          {modulos.map((modulo, lugar) => (
            <AparecerAlDesplazar
              key={modulo.id}
              delay={lugar % 2 === 0 ? 0 : 80}
              // One that is left over takes the whole row.
              className="lg:last:odd:col-span-2"
            >
              <TarjetaModulo modulo={modulo} />
            </AparecerAlDesplazar>
          ))}
        </div>
      </div>
    </section>
  )
}

function TarjetaModulo({ modulo }: { readonly modulo: (typeof MODULOS_PLATAFORMA)[number] }) {
  // `icon` is renamed with a capital because JSX takes a lowercase tag for an HTML element and
  // would not draw the component.
  const { id, icon: Icono, titulo, resumen, puntos } = modulo
  // The module's id becomes the element's id, so an address can point at one card, and the
  // `target:` classes ring the one it names. The points split into two columns by the width of the
  // card, not of the window: a card alone in its row can have two while its half-width neighbours
  // have one. A point's text is its key, so it must not repeat within a module.
  return (
    <article
      id={id}
      className="@container h-full scroll-mt-24 rounded-3xl border border-border bg-white p-6 target:border-brasa target:ring-4 target:ring-brasa/25 sm:p-8"
    >
      <div className="flex gap-5">
        <span className="grid size-13 shrink-0 place-content-center rounded-2xl bg-noche text-white">
          <Icono aria-hidden className="size-6" />
        </span>
        <div>
          <h3 className="rotulo-chico text-noche">{titulo}</h3>
          <p className="mt-2 text-muted-foreground leading-relaxed">{resumen}</p>
        </div>
      </div>
      <ul className="mt-6 grid gap-x-8 gap-y-3 border-border border-t pt-6 @3xl:grid-cols-2">
        {puntos.map((punto) => (
          <li key={punto} className="flex gap-3 leading-snug">
            <Check aria-hidden className="mt-0.5 size-4.5 shrink-0 text-enfasis" strokeWidth={3} />
            {punto}
          </li>
        ))}
      </ul>
    </article>
  )
}

/**
 * The title serves as the key, so two devices must not share one. The icon is passed on as a
 * component, and PuntoFuerte receives it under the name `icono`.
 */
function Dispositivos() {
  return (
    <section className="sobre-oscuro bg-noche text-white">
      <div className="mx-auto max-w-7xl px-5 py-20 sm:px-8 lg:py-28">
        <AparecerAlDesplazar>
          <h2 className="rotulo max-w-3xl">Disponible en todos tus dispositivos</h2>
        </AparecerAlDesplazar>
        <div className="mt-12 grid gap-x-8 gap-y-10 sm:grid-cols-2 lg:grid-cols-4">
          {DISPOSITIVOS_PLATAFORMA.map(({ icon, titulo, texto }) => (
            <AparecerAlDesplazar key={titulo}>
              <PuntoFuerte icono={icon} titulo={titulo} texto={texto} oscuro />
            </AparecerAlDesplazar>
          ))}
        </div>
      </div>
    </section>
  )
}
