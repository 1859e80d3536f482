/*
 * Draws one dish with its photo, its price and the count already on the round, which it gets from
 * outside and never changes itself. Presses go to the parent's handlers, and a risen count coming
 * back makes the row flash. The memo spares rows whose props are the same, which works only while
 * the handlers keep their identity.
 */
import { Minus, StickyNote } from 'lucide-react'
import { memo, useEffect, useRef } from 'react'
import { Foto } from '@/core/imagenes/Foto.tsx'
import type { ProductoCatalogo } from '@/pos/catalogo/ProductoCatalogo.ts'
import { etiquetaPrecioProducto } from '@/service/comanda/seccionesDelMenu.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { unirClases } from '@/ui/unirClases.ts'

const DESTELLO_MS = 450
/**
 * From 29 characters on, a name may take a third line in smaller letters, but only where its
 * column is at most 13rem wide.
 */
const NOMBRE_LARGO = 28

interface FilaProductoProps {
  readonly producto: ProductoCatalogo
  /** How many of the dish are on the round already. */
  readonly piezas: number
  readonly onElegir: (producto: ProductoCatalogo) => void
  readonly onQuitar: (producto: ProductoCatalogo) => void
  readonly onNota: (producto: ProductoCatalogo) => void
}

/** A dish of the menu. Pressing it anywhere adds one. */
export const FilaProducto = memo(function FilaProducto({
  producto,
  piezas,
  onElegir,
  onQuitar,
  onNota,
}: FilaProductoProps) {
  const { name, image_url, proteins } = producto
  const fila = useRef<HTMLDivElement>(null)
  // Starts at the first count, so a row that appears with 2 pieces does not flash.
  const antes = useRef(piezas)

  useEffect(() => {
    // From 1 to 2 flashes and from 2 to 1 does not; nobody who asked for reduced motion sees it.
    if (piezas > antes.current && !matchMedia('(prefers-reduced-motion: reduce)').matches) {
      // The empty last keyframe fades to the row's own background, whichever of its two looks it
      // has by then.
      fila.current?.animate(
        [{ backgroundColor: 'color-mix(in oklab, var(--enfasis) 28%, transparent)' }, {}],
        DESTELLO_MS,
      )
    }
    // Updated after a decrease too: otherwise going from 2 to 1 and back to 2 would compare 2 with
    // 2 and stay still.
    antes.current = piezas
  }, [piezas])

  // The buttons for removing and for the note stand beside the large one, not inside it: HTML
  // allows no button within a button, and their presses would also add a dish.
  return (
    <div
      ref={fila}
      className={unirClases(
        'flex h-full items-center rounded-xl border bg-card',
        piezas > 0 && 'border-enfasis/60 bg-primary/6',
      )}
    >
      <button
        type="button"
        onClick={() => onElegir(producto)}
        className="flex h-full min-w-0 flex-1 items-center gap-3 rounded-xl px-2.5 text-left select-none focus-visible:-outline-offset-2 active:bg-accent"
      >
        <span
          aria-hidden
          className="relative grid size-12 shrink-0 place-items-center overflow-hidden rounded-lg bg-muted text-muted-foreground"
        >
          <Foto url={image_url} medida={120} />
          {piezas > 0 && (
            <span className="absolute inset-0 grid place-items-center bg-primary/85 font-display text-xl font-semibold text-primary-foreground tabular-nums">
              {piezas}
            </span>
          )}
        </span>
        {/* Three lines of text fit: below a long name only the price is left. Where several stand side by side, smaller letters
            keep its end in sight, which often alone tells two dishes apart. */}
        <span className="@container grid max-h-16 min-w-0 flex-1 gap-0.5 overflow-hidden">
          <span
            className={unirClases(
              'line-clamp-2 text-sm/tight font-medium',
              name.length > NOMBRE_LARGO && '@max-[13rem]:line-clamp-3 @max-[13rem]:text-xs/[0.85rem]',
            )}
          >
            {name}
          </span>
          <span className="truncate text-sm text-muted-foreground tabular-nums">
            {etiquetaPrecioProducto(producto)}
            {piezas > 0 && <span className="sr-only"> · {piezas} en la comanda</span>}
          </span>
          {(proteins?.length ?? 0) > 1 && (
            <span className="text-xs text-muted-foreground">Elige proteína</span>
          )}
        </span>
      </button>
      {piezas > 0 && (
        <BotonIcono icono={Minus} etiqueta={`Quitar un ${name}`} onClick={() => onQuitar(producto)} />
      )}
      <BotonIcono
        icono={StickyNote}
        etiqueta={`Agregar ${name} con nota`}
        className="mr-1 text-muted-foreground"
        onClick={() => onNota(producto)}
      />
    </div>
  )
})
