/*
 * Lays out a card with a heading, an optional action at the other end of the heading's row, and
 * the content below.
 */
import type { ReactNode } from 'react'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface SeccionPlataformaProps {
  readonly titulo: string
  readonly accion?: ReactNode
  readonly children: ReactNode
}

/** A titled card of the console. */
export function SeccionPlataforma({ titulo, accion, children }: SeccionPlataformaProps) {
  // The row's minimum height keeps headings with and without a small action equally tall.
  return (
    <Tarjeta className="grid grid-cols-1 content-start gap-3">
      <div className="flex min-h-7 flex-wrap items-center justify-between gap-x-3">
        <h2 className="font-semibold">{titulo}</h2>
        {accion}
      </div>
      {children}
    </Tarjeta>
  )
}
