/*
 * Draws the buttons for the previous and next page and, between them, the page numbers that
 * paginasVisibles picks. It keeps no page of its own: a press calls onCambio, and the parent
 * passes the new page back.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { paginasVisibles } from '@/ordering/clientes/vistaDelLibro.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'

interface PaginadorProps {
  /** From 1. */
  readonly pagina: number
  readonly cuantas: number
  readonly onCambio: (pagina: number) => void
}

export function Paginador({ pagina, cuantas, onCambio }: PaginadorProps) {
  // An empty list and a single page both need no pager.
  if (cuantas <= 1) return null
  // A null is a gap, keyed by the page before it. Page 4 of 7 gives 1, null, 3, 4, 5, null, 7, so
  // the gaps get the keys "tras 1" and "tras 5" and do not collide.
  return (
    <nav aria-label="Páginas" className="flex items-center justify-center gap-1">
      <BotonIcono
        icono={ChevronLeft}
        etiqueta="Página anterior"
        disabled={pagina === 1}
        onClick={() => onCambio(pagina - 1)}
      />
      {paginasVisibles(pagina, cuantas).map((una, lugar, todas) =>
        una === null ? (
          <span key={`tras ${todas[lugar - 1]}`} className="text-muted-foreground">
            ...
          </span>
        ) : (
          <Button
            key={una}
            variant={una === pagina ? 'default' : 'ghost'}
            aria-current={una === pagina ? 'page' : undefined}
            aria-label={`Página ${una}`}
            onClick={() => onCambio(una)}
            className="min-w-11 px-2 tabular-nums"
          >
            {una}
          </Button>
        ),
      )}
      <BotonIcono
        icono={ChevronRight}
        etiqueta="Página siguiente"
        disabled={pagina === cuantas}
        onClick={() => onCambio(pagina + 1)}
      />
    </nav>
  )
}
