import type { ReactNode } from 'react'
import { formatearNumero } from '@/core/cantidades/formatearNumero.ts'
import { unirClases } from '@/ui/unirClases.ts'

export interface CifraDeTira {
  /** Also the figure's identity: unique within a strip. */
  readonly etiqueta: string
  /** An amount or the like already formatted; a plain number gets its thousands here. */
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

/** A row of figures. Where a cell is too narrow for both, the figure stands below its label and is never cut. */
export function StatStrip({ items, className }: StatStripProps) {
  return (
    <dl
      className={unirClases(
        '@container flex flex-wrap gap-px overflow-hidden rounded-xl border bg-border text-sm',
        className,
      )}
    >
      {items.map(({ etiqueta, valor, nota, detalle, tono }) => (
        <div
          key={etiqueta}
          title={detalle}
          className={unirClases(
            'flex min-w-[10rem] flex-1 flex-wrap content-start items-baseline justify-between gap-x-3 bg-card px-4 py-3 @md:basis-48',
            // Three stand in one line on a phone too, as long as their figures are short.
            items.length === 3 && '@max-md:min-w-min @max-md:basis-[6.5rem] @max-md:px-3',
            // Two and two rather than three and one.
            items.length === 4 && '@md:@max-[50rem]:basis-[40%]',
          )}
        >
          <dt className="text-xs text-muted-foreground @max-md:w-full">{etiqueta}</dt>
          <dd
            className={unirClases('text-base font-bold whitespace-nowrap tabular-nums', tono && tonos[tono])}
          >
            {typeof valor === 'number' ? formatearNumero(valor) : valor}
          </dd>
          {nota && <dd className="mt-0.5 w-full text-xs text-muted-foreground">{nota}</dd>}
        </div>
      ))}
    </dl>
  )
}
