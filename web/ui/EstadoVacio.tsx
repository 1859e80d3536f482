/*
 * Lays out a centred icon, title, optional text and whatever the caller puts below them; it holds
 * no state and decides nothing itself.
 */
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'

interface EstadoVacioProps {
  readonly icono: LucideIcon
  readonly titulo: string
  /** What to do next. */
  readonly texto?: ReactNode
  /**
   * Stands under the text, outside its narrow column: `EstadoFallido` puts its retry button here.
   */
  readonly children?: ReactNode
}

/** Nothing here yet: says so, and what to do next. */
export function EstadoVacio({ icono: Icono, titulo, texto, children }: EstadoVacioProps) {
  return (
    <div className="grid justify-items-center gap-3 px-6 py-14 text-center">
      <span className="grid size-14 place-items-center rounded-2xl bg-muted text-muted-foreground">
        <Icono className="size-7" strokeWidth={1.75} aria-hidden />
      </span>
      <div className="max-w-sm">
        <p className="font-display font-semibold">{titulo}</p>
        {texto && <p className="mt-1 text-sm text-pretty text-muted-foreground">{texto}</p>}
      </div>
      {children}
    </div>
  )
}
