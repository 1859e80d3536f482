/*
 * Shows the platform's modules by group, as a row of tabs over one panel of cards. The chosen
 * group's id is the only state: from it come the selected tab, the introduction and the filtered
 * cards. Each card links to that module's place on the features page.
 */
import { clsx } from 'clsx'
import { ArrowRight } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { EncabezadoSeccion } from '@/platform/marketing/bloques/EncabezadoSeccion.tsx'
import { GRUPOS_MODULOS, MODULOS_PLATAFORMA } from '@/platform/marketing/contenido/modulosPlataforma.ts'
import { unaParada } from '@/ui/unaParada.ts'

export function SeccionModulos() {
  // Must equal the id of an existing group. With an unknown id no tab would be selected, and the
  // introduction below would be left out.
  const [elegido, setElegido] = useState('Vender')
  const grupo = GRUPOS_MODULOS.find(({ id }) => id === elegido)
  // All tabs control the same panel, whose content is swapped, so `aria-controls` is fixed while
  // `aria-labelledby` follows the choice. A group's id is at once its visible label and part of a
  // DOM id; it must hold no spaces, because `aria-labelledby` reads a space as a separator between
  // ids.
  return (
    <section id="modulos" className="scroll-mt-18 bg-niebla">
      <div className="mx-auto max-w-7xl px-5 py-20 sm:px-8 lg:py-32">
        <EncabezadoSeccion
          etiqueta="Módulos"
          titulo="Todo lo que tu restaurante necesita"
          texto={`${MODULOS_PLATAFORMA.length} módulos que trabajan juntos.`}
        />
        <AparecerAlDesplazar className="mt-10">
          <div
            ref={unaParada}
            role="tablist"
            aria-label="Grupos de módulos"
            className="grid grid-cols-2 gap-2 sm:flex"
          >
            {GRUPOS_MODULOS.map(({ id }) => (
              <button
                key={id}
                type="button"
                role="tab"
                id={`tab-${id}`}
                aria-controls="panel-modulos"
                aria-selected={id === elegido}
                onClick={() => setElegido(id)}
                className={clsx(
                  'min-h-12 rounded-xl px-6 font-semibold transition-colors',
                  id === elegido ? 'bg-noche text-white' : 'bg-white hover:bg-white/60',
                )}
              >
                {id}
              </button>
            ))}
          </div>
          <div role="tabpanel" id="panel-modulos" aria-labelledby={`tab-${elegido}`} className="mt-8">
            {grupo && (
              <p className="text-lg">
                <strong>{grupo.titulo}.</strong> {grupo.texto}
              </p>
            )}
            <ul className="mt-6 grid gap-4 sm:grid-cols-2 lg:grid-cols-4">
              {MODULOS_PLATAFORMA.filter(({ grupo: suyo }) => suyo === elegido).map((modulo) => (
                <li key={modulo.id}>
                  <TarjetaModulo {...modulo} />
                </li>
              ))}
            </ul>
          </div>
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}

/**
 * Takes its type from the module list, so a change in the data's shape shows up here at compile
 * time. The module's id becomes the hash of the link, and the features page needs an element with
 * that id to land on.
 */
function TarjetaModulo({ id, icon: Icono, titulo, resumen }: (typeof MODULOS_PLATAFORMA)[number]) {
  // The whole card is the link, so the closing line can be hidden below `md` without losing the
  // way in. `h-full` and `mt-auto` keep that line at the foot when summaries differ in length.
  return (
    <Link
      to={`/funciones#${id}`}
      className="group flex h-full flex-col rounded-3xl bg-white p-6 transition-shadow hover:shadow-noche/10 hover:shadow-xl"
    >
      <span className="grid size-13 place-content-center rounded-2xl bg-brasa/20 text-noche transition-colors group-hover:bg-brasa">
        <Icono aria-hidden className="size-6" />
      </span>
      <h3 className="rotulo-chico mt-6">{titulo}</h3>
      <p className="mt-2.5 text-muted-foreground leading-relaxed">{resumen}</p>
      <span className="mt-auto hidden items-center gap-2 pt-6 font-semibold text-enfasis md:flex">
        Conocer más
        <ArrowRight aria-hidden className="size-4.5 transition-transform group-hover:translate-x-1" />
      </span>
    </Link>
  )
}
