import type { ComponentProps } from 'react'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unirClases } from '@/ui/unirClases.ts'

/** Where the table is wider than its frame, the keyboard reaches the frame. */
function enmarcar(marco: HTMLDivElement) {
  return mostrarQueSigue(marco, (oculto) => {
    marco.tabIndex = oculto > 0 ? 0 : -1
  })
}

/** A table that scrolls sideways within its frame; figures stand right-aligned (`className="text-right"`). */
export function Tabla({ className, ...resto }: ComponentProps<'table'>) {
  return (
    // Positioned, because what only screen readers read would otherwise lie beyond the frame and make the page wider.
    <div ref={enmarcar} data-tabla className="relative overflow-x-auto rounded-xl border bg-card">
      <table className={unirClases('w-full text-sm tabular-nums', className)} {...resto} />
    </div>
  )
}

export function CeldaTitulo({ className, ...resto }: ComponentProps<'th'>) {
  return (
    <th
      scope="col"
      className={unirClases(
        'border-b bg-muted/50 px-3 py-2.5 sm:px-4 text-left text-xs font-medium whitespace-nowrap text-muted-foreground',
        className,
      )}
      {...resto}
    />
  )
}

export function Fila({ className, ...resto }: ComponentProps<'tr'>) {
  return <tr className={unirClases('border-b last:border-0 hover:bg-accent/50', className)} {...resto} />
}

export function Celda({ className, ...resto }: ComponentProps<'td'>) {
  return <td className={unirClases('px-3 py-3 sm:px-4', className)} {...resto} />
}
