/*
 * Draws a sticky row of links, one for each category, and keeps the active one in view. The parent
 * owns the choice: a click only reports the category through `onElegir`, and the highlight and the
 * scrolling follow when `activa` comes back changed.
 */
import { useEffect, useRef } from 'react'
import { iconoCategoria } from '@/site/menu/iconoCategoria.ts'
import type { CategoriaPublica } from '@/site/menu/MenuPublico.ts'
import { idDeBloque } from '@/site/menu/useCategoriaALaVista.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface BarraCategoriasProps {
  readonly categorias: readonly CategoriaPublica[]
  readonly activa: string | null
  readonly onElegir: (categoria: string) => void
}

/** The way to every part of the menu, always in sight. */
export function BarraCategorias({ categorias, activa, onElegir }: BarraCategoriasProps) {
  const barra = useRef<HTMLDivElement>(null)
  // The drawn links by category id, so that the effect can find the active one and measure it.
  const fichas = useRef(new Map<string, HTMLElement>())

  useEffect(() => {
    const ficha = activa && fichas.current.get(activa)
    if (!ficha || !barra.current) return
    // Puts the link's middle at the bar's middle. In a bar 400 wide, a link at 600 that is 100
    // wide gives 600 - 200 + 50 = 450; one at 20 would give -130 and is held at 0. `offsetLeft`
    // counts from the bar only because the bar is `relative`.
    const left = Math.max(0, ficha.offsetLeft - barra.current.clientWidth / 2 + ficha.offsetWidth / 2)
    barra.current.scrollTo({ left, behavior: 'smooth' })
  }, [activa])

  return (
    <nav
      ref={unaParada}
      aria-label="Categorías del menú"
      data-tour="categorias"
      className="sticky top-(--alto) z-20 border-b bg-background"
    >
      <div
        ref={barra}
        className="relative mx-auto flex max-w-6xl gap-2 overflow-x-auto px-5 py-2.5 [scrollbar-width:none] sm:px-8 [&::-webkit-scrollbar]:hidden"
      >
        {categorias.map(({ id, name }) => {
          const Icono = iconoCategoria(name)
          return (
            <a
              key={id}
              // Leads there also before any script has arrived.
              href={`#${idDeBloque(id)}`}
              ref={(ficha) => {
                if (ficha) fichas.current.set(id, ficha)
                // React runs the returned function when the link goes, so no removed element stays
                // in the map.
                return () => void fichas.current.delete(id)
              }}
              aria-current={id === activa ? 'true' : undefined}
              onClick={(evento) => {
                // With scripts running, the jump to the anchor is left out and the parent decides
                // how to get there.
                evento.preventDefault()
                onElegir(id)
              }}
              className={unirClases(
                'flex h-11 shrink-0 items-center gap-2 rounded-full border px-4 text-sm font-semibold whitespace-nowrap transition-[scale]',
                id === activa ? 'sitio-lleno scale-106 border-transparent' : 'bg-card',
              )}
            >
              <Icono aria-hidden className="size-4" />
              {name}
            </a>
          )
        })}
      </div>
    </nav>
  )
}
