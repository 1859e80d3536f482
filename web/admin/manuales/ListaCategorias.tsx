/*
 * Draws the filter by category: one row for the whole list of articles and one for each category,
 * with the number of articles in each. It keeps no state. The choice comes in as `elegida` and
 * goes out through `onElegir`, so a row looks chosen once the parent has handed the new value
 * back. Admins also get edit and delete actions beside each category, which pass the whole
 * category up.
 */
import type { ReactNode } from 'react'
import { AccionesDeFila } from '@/admin/manuales/AccionesDeFila.tsx'
import type { Articulo } from '@/admin/manuales/Articulo.ts'
import type { Categoria } from '@/admin/manuales/Categoria.ts'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface ListaCategoriasProps {
  /**
   * Rows appear in the order given here; nothing is sorted again.
   */
  readonly categorias: readonly Categoria[]
  /**
   * Each count is taken from this list as it comes, so handing in an already filtered one would
   * change the numbers.
   */
  readonly articulos: readonly Articulo[]
  /** Null is all of them. */
  readonly elegida: string | null
  readonly onElegir: (id: string | null) => void
  readonly esAdmin: boolean
  readonly onEditar: (categoria: Categoria) => void
  readonly onEliminar: (categoria: Categoria) => void
}

/** On a phone one row that scrolls sideways, or a dozen of them would push the articles out of sight. */
export function ListaCategorias({
  categorias,
  articulos,
  elegida,
  onElegir,
  esAdmin,
  onEditar,
  onEliminar,
}: ListaCategoriasProps) {
  // Below `lg` a row's actions are hidden until its button is pressed, so the sideways row stays
  // narrow.
  return (
    <Tarjeta aria-labelledby="categorias" className="min-w-0 p-2">
      <h2 id="categorias" className="px-3 pt-2 pb-1 text-sm font-semibold">
        Categorías
      </h2>
      <ul
        ref={mostrarQueSigue}
        className="max-lg:flex max-lg:gap-1 max-lg:overflow-x-auto max-lg:[scrollbar-width:none]"
      >
        <Entrada
          nombre="Todos"
          cuantos={articulos.length}
          elegida={!elegida}
          onElegir={() => onElegir(null)}
        />
        {categorias.map((categoria) => (
          <Entrada
            key={categoria.id}
            nombre={categoria.name}
            cuantos={articulos.filter(({ category_id }) => category_id === categoria.id).length}
            elegida={categoria.id === elegida}
            onElegir={() => onElegir(categoria.id)}
          >
            {esAdmin && (
              <AccionesDeFila
                nombre={categoria.name}
                onEditar={() => onEditar(categoria)}
                onEliminar={() => onEliminar(categoria)}
                className="max-lg:hidden max-lg:group-has-aria-pressed:flex"
              />
            )}
          </Entrada>
        ))}
      </ul>
      {categorias.length === 0 && (
        <p className="px-3 py-2 text-sm text-muted-foreground">No hay categorías aún</p>
      )}
    </Tarjeta>
  )
}

interface EntradaProps {
  readonly nombre: string
  readonly cuantos: number
  /**
   * Sets `aria-pressed`, which the row's background, the bold text and the showing of the actions
   * on a phone hang on.
   */
  readonly elegida: boolean
  readonly onElegir: () => void
  /**
   * Rendered beside the button and not within it, as HTML allows no button inside another.
   */
  readonly children?: ReactNode
}

function Entrada({ nombre, cuantos, elegida, onElegir, children }: EntradaProps) {
  return (
    <li className="group flex shrink-0 items-center rounded-lg hover:bg-accent has-aria-pressed:bg-accent">
      <button
        type="button"
        aria-pressed={elegida}
        onClick={onElegir}
        className="flex min-h-11 min-w-0 grow items-center gap-2 rounded-lg px-3 py-2 text-left text-sm aria-pressed:font-semibold max-lg:max-w-60"
      >
        <span className="min-w-0 wrap-break-word">{nombre}</span>
        <span className="text-xs font-normal text-muted-foreground tabular-nums">{cuantos}</span>
      </button>
      {children}
    </li>
  )
}
