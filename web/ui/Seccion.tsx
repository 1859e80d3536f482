import type { ReactNode, Ref } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

interface SeccionProps {
  readonly titulo: ReactNode
  readonly descripcion?: ReactNode
  readonly accion?: ReactNode
  /** Whether a phone draws its frame as well: fields and lines without one of their own run into those of the next card. */
  readonly conMarco?: boolean
  readonly ref?: Ref<HTMLElement>
  readonly children: ReactNode
}

/** A card of a screen. A phone has no room for a frame around tables and lists that have one themselves. */
export function Seccion({ titulo, descripcion, accion, conMarco, ref, children }: SeccionProps) {
  return (
    <section
      ref={ref}
      className={unirClases(
        '@container grid grid-cols-1 content-start gap-4 text-card-foreground sm:rounded-xl sm:border sm:bg-card sm:p-5',
        // A table takes the card's frame for its own: two of them around each other only took its width.
        `sm:[&>[data-tabla]]:-mx-5 sm:[&>[data-tabla]]:rounded-none sm:[&>[data-tabla]]:border-x-0
         sm:[&>[data-tabla]:last-child]:-mb-5 sm:[&>[data-tabla]:last-child]:rounded-b-xl
         sm:[&>[data-tabla]:last-child]:border-b-0`,
        conMarco && 'max-sm:rounded-xl max-sm:border max-sm:bg-card max-sm:p-4',
      )}
    >
      <div className="flex flex-wrap items-center justify-between gap-3">
        <div className="min-w-0">
          <h2 className="flex items-center gap-2 font-semibold">{titulo}</h2>
          {descripcion && <p className="text-sm text-pretty text-muted-foreground">{descripcion}</p>}
        </div>
        {accion}
      </div>
      {children}
    </section>
  )
}
