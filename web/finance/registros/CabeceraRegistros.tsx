import type { ReactNode } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'

interface CabeceraRegistrosProps {
  /** What chooses the records below, or says which they are. */
  readonly eleccion: ReactNode
  /** "Total de gastos". */
  readonly etiqueta: string
  /** Null until the records have been read. */
  readonly total: number | null
  readonly children: ReactNode
}

/** Stands above a list of the books: what it shows, what that comes to, and the way to add to it. */
export function CabeceraRegistros({ eleccion, etiqueta, total, children }: CabeceraRegistrosProps) {
  return (
    <div className="flex flex-wrap items-center gap-x-5 gap-y-3">
      {eleccion}
      <p className="grow text-sm text-muted-foreground">
        {etiqueta}:{' '}
        <strong className="text-base font-bold whitespace-nowrap text-foreground tabular-nums max-sm:block">
          {total === null ? '—' : formatearMoneda(total, 'libros')}
        </strong>
      </p>
      {children}
    </div>
  )
}
