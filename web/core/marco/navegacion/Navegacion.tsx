/*
 * Draws the grouped links of the navigation, folds groups when there are many entries, and keeps
 * the list's scroll position between screens. estaAbierto decides for each group from one shared
 * situation: route, stored choices, tour and device. A click on a heading stores the opposite of
 * what is shown, in state and in the device's memory. On mount the remembered scroll position is
 * restored first, and only then is the current entry brought into view if it is still hidden.
 */
import { ChevronDown } from 'lucide-react'
import { useId, useLayoutEffect, useRef, useState } from 'react'
import { Link, useLocation } from 'react-router'
import { estaAbierto, sePliegan } from '@/core/marco/navegacion/gruposAbiertos.ts'
import { guardarGrupos, leerGruposGuardados } from '@/core/marco/navegacion/gruposGuardados.ts'
import type { GrupoNavPos, ItemNavPos } from '@/core/marco/navegacion/gruposNavPos.ts'
import { useRecorridoAbierto } from '@/core/marco/recorrido/recorrido.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface NavegacionProps {
  readonly grupos: readonly GrupoNavPos[]
  readonly enTelefono?: boolean
  readonly alElegir?: () => void
}

/** Every screen mounts the frame anew; the list stays where the person left it. */
let desplazamiento: number | null = null

/** The screens that a person may open, in groups that fold where there are many. */
export function Navegacion({ grupos, enTelefono = false, alElegir }: NavegacionProps) {
  const { pathname } = useLocation()
  // The stored choices are read once per mount; afterwards this state is what counts, and alternar
  // keeps both in step.
  const [guardados, setGuardados] = useState(leerGruposGuardados)
  // The same for all groups. plegables counts the entries of all groups together: the 23 of an
  // administrator exceed the limit of 10, so the groups fold.
  const situacion = {
    ruta: pathname,
    plegables: sePliegan(grupos),
    guardados,
    recorridoAbierto: useRecorridoAbierto(),
    enTelefono,
  }

  const lista = useRef<HTMLDivElement>(null)
  // Runs after each render and must stay above the next effect, since effects run in the order of
  // declaration and mostrarActual measures from the restored position. Before the first scroll the
  // value is null and the list stays at the top.
  useLayoutEffect(() => {
    if (lista.current && desplazamiento !== null) lista.current.scrollTop = desplazamiento
  })
  // Scrolled once for each screen: whoever scrolls away from the chosen entry is not brought back.
  useLayoutEffect(() => {
    if (lista.current) mostrarActual(lista.current)
  }, [])

  function alternar(grupo: GrupoNavPos) {
    // Negates what is shown, not what is stored. A group that is closed by default has no entry
    // yet, and its first click stores true. The group of the current screen counts as open
    // regardless, so a click there stores false, which shows once another screen is current.
    const siguientes = { ...guardados, [grupo.label]: !estaAbierto(grupo, situacion) }
    setGuardados(siguientes)
    guardarGrupos(siguientes)
  }

  return (
    <div
      ref={lista}
      onScroll={(evento) => {
        // Kept outside React state, so scrolling causes no render.
        desplazamiento = evento.currentTarget.scrollTop
      }}
      className="relative min-h-0 flex-1 overflow-y-auto overscroll-contain px-3 py-2 [mask-image:linear-gradient(transparent,black_0.5rem,black_calc(100%-0.5rem),transparent)] [scrollbar-color:hsl(var(--sidebar-border))_transparent] [scrollbar-width:thin]"
    >
      {grupos.map((grupo) => (
        <Grupo
          key={grupo.label}
          grupo={grupo}
          ruta={pathname}
          abierto={estaAbierto(grupo, situacion)}
          alAlternar={situacion.plegables ? () => alternar(grupo) : undefined}
          alElegir={alElegir}
        />
      ))}
    </div>
  )
}

/** A screen that was not chosen in the list, but in the search for example, may stand out of sight there. */
function mostrarActual(lista: HTMLElement): void {
  // Relies on the aria-current that Enlace sets. A screen that is not in the list has no such
  // link, and the list stays where it is.
  const actual = lista.querySelector<HTMLElement>('[aria-current="page"]')
  if (!actual) return
  // offsetTop counts from the nearest positioned ancestor, so the list must keep its "relative"
  // class.
  const arriba = actual.offsetTop - lista.scrollTop
  if (arriba < 0 || arriba + actual.offsetHeight > lista.clientHeight) {
    // Puts the top of the entry at half the height of the list. With a height of 600, no scroll
    // and an entry at 900, the list scrolls to 600 and the entry stands at 300. Near either end
    // the browser limits the value to the possible range.
    lista.scrollTop = actual.offsetTop - lista.clientHeight / 2
  }
}

interface GrupoProps {
  readonly grupo: GrupoNavPos
  /**
   * The pathname, without the query: "/pos/contabilidad?tab=payroll" still marks Contabilidad as
   * the current screen.
   */
  readonly ruta: string
  readonly abierto: boolean
  /** Absent where groups do not fold. */
  readonly alAlternar: (() => void) | undefined
  readonly alElegir: (() => void) | undefined
}

const estiloTitulo =
  'flex w-full items-center justify-between px-3 text-xs font-medium text-sidebar-foreground/70'

/**
 * Folded links stay in the page so that the grid row can animate between 0fr and 1fr; the inner
 * list needs min-h-0 and overflow-hidden to shrink to nothing. inert keeps the hidden links away
 * from the keyboard and screen readers.
 */
function Grupo({ grupo, ruta, abierto, alAlternar, alElegir }: GrupoProps) {
  // Ties the button to its list and the list to its heading, with ids that stay unique when
  // several lists are mounted.
  const id = useId()
  return (
    <div className="mt-1 first:mt-0">
      {grupo.label && (
        <h2 id={`${id}-titulo`} className="font-sans tracking-normal">
          {alAlternar ? (
            <button
              type="button"
              aria-expanded={abierto}
              aria-controls={id}
              onClick={alAlternar}
              className={unirClases(
                estiloTitulo,
                'h-9 rounded-lg transition-colors hover:text-sidebar-accent-foreground pointer-coarse:h-11',
              )}
            >
              {grupo.label}
              <ChevronDown
                aria-hidden
                className={unirClases('size-4 transition-transform duration-200', !abierto && '-rotate-90')}
              />
            </button>
          ) : (
            <span className={unirClases(estiloTitulo, 'h-9')}>{grupo.label}</span>
          )}
        </h2>
      )}
      <div
        className={unirClases(
          'grid transition-[grid-template-rows] duration-200 ease-out',
          abierto ? 'grid-rows-[1fr]' : 'grid-rows-[0fr]',
        )}
      >
        <ul
          id={id}
          aria-labelledby={grupo.label ? `${id}-titulo` : undefined}
          inert={!abierto}
          className="min-h-0 space-y-0.5 overflow-hidden"
        >
          {grupo.items.map((item) => (
            <li key={item.path}>
              <Enlace item={item} actual={item.path === ruta} alElegir={alElegir} />
            </li>
          ))}
        </ul>
      </div>
    </div>
  )
}

interface EnlaceProps {
  readonly item: ItemNavPos
  readonly actual: boolean
  readonly alElegir: (() => void) | undefined
}

function Enlace({ item: { path, label, icon: Icono }, actual, alElegir }: EnlaceProps) {
  return (
    <Link
      to={path}
      aria-current={actual ? 'page' : undefined}
      onClick={alElegir}
      className={unirClases(
        `relative flex h-9 items-center gap-3 rounded-lg px-3 text-sm transition-colors pointer-coarse:h-11
         focus-visible:-outline-offset-2 focus-visible:outline-current`,
        actual
          ? `bg-sidebar-primary font-medium text-sidebar-primary-foreground inset-ring inset-ring-orilla before:absolute before:left-1 before:h-4
             before:w-0.75 before:rounded-full before:bg-current`
          : 'hover:bg-sidebar-accent hover:text-sidebar-accent-foreground',
      )}
    >
      <Icono
        aria-hidden
        className={unirClases('size-4.5 shrink-0', !actual && 'opacity-70')}
        strokeWidth={1.75}
      />
      <span className="truncate">{label}</span>
    </Link>
  )
}
