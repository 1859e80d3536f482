import type { ReactNode } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

export interface CifraDeTira {
  /** Also the figure's identity: unique within a strip. */
  readonly etiqueta: string
  /** Already formatted. */
  readonly valor: ReactNode
  readonly nota?: ReactNode
  /** Explains the whole cell to whoever points at it. */
  readonly detalle?: string
  readonly tono?: 'success' | 'warning' | 'destructive'
}

interface StatStripProps {
  readonly items: readonly CifraDeTira[]
  readonly className?: string
}

const tonos = { success: 'text-success', warning: 'text-warning', destructive: 'text-destructive' }

/** A row of figures. */
export function StatStrip({ items, className }: StatStripProps) {
  return (
    <dl
      className={unirClases(
        'flex flex-wrap gap-px overflow-hidden rounded-xl border bg-border text-sm',
        className,
      )}
    >
      {items.map(({ etiqueta, valor, nota, detalle, tono }) => (
        <div
          key={etiqueta}
          title={detalle}
          className="grid min-w-40 flex-1 grid-cols-[1fr_auto] items-baseline gap-x-3 bg-card px-4 py-3"
        >
          <dt className="text-xs text-muted-foreground">{etiqueta}</dt>
          <dd className={unirClases('text-base font-bold tabular-nums', tono && tonos[tono])}>{valor}</dd>
          {nota && <dd className="col-span-2 mt-0.5 text-xs text-muted-foreground">{nota}</dd>}
        </div>
      ))}
    </dl>
  )
}
