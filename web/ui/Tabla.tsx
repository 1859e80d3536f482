import type { ComponentProps } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

/** Where the table is wider than its frame, the keyboard reaches the frame and scrolls it. */
function alcanzarSiSeDesplaza(marco: HTMLDivElement) {
  const vigia = new ResizeObserver(() => {
    marco.tabIndex = marco.scrollWidth > marco.clientWidth ? 0 : -1
  })
  for (const elemento of [marco, ...marco.children]) vigia.observe(elemento)
  return () => vigia.disconnect()
}

/** A table that scrolls sideways within its frame; figures stand right-aligned (`className="text-right"`). */
export function Tabla({ className, ...resto }: ComponentProps<'table'>) {
  return (
    <div ref={alcanzarSiSeDesplaza} className="overflow-x-auto rounded-xl border bg-card">
      <table className={unirClases('w-full text-sm tabular-nums', className)} {...resto} />
    </div>
  )
}

export function CeldaTitulo({ className, ...resto }: ComponentProps<'th'>) {
  return (
    <th
      scope="col"
      className={unirClases(
        'border-b bg-muted/50 px-4 py-2.5 text-left text-xs font-medium whitespace-nowrap text-muted-foreground',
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
  return <td className={unirClases('px-4 py-3', className)} {...resto} />
}
