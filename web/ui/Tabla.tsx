import type { ComponentProps } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

/** Where the table is wider than its frame, the keyboard reaches the frame, and the edge that hides something fades. */
function mostrarQueSigue(marco: HTMLDivElement) {
  const medir = () => {
    const oculto = marco.scrollWidth - marco.clientWidth
    marco.tabIndex = oculto > 0 ? 0 : -1
    marco.style.setProperty('--antes', marco.scrollLeft > 1 ? '3rem' : '0px')
    marco.style.setProperty('--despues', marco.scrollLeft < oculto - 1 ? '3rem' : '0px')
  }
  const vigia = new ResizeObserver(medir)
  for (const elemento of [marco, ...marco.children]) vigia.observe(elemento)
  marco.addEventListener('scroll', medir, { passive: true })
  return () => {
    vigia.disconnect()
    marco.removeEventListener('scroll', medir)
  }
}

/** A table that scrolls sideways within its frame; figures stand right-aligned (`className="text-right"`). */
export function Tabla({ className, ...resto }: ComponentProps<'table'>) {
  return (
    <div
      ref={mostrarQueSigue}
      className="overflow-x-auto rounded-xl border bg-card [mask-image:linear-gradient(to_right,transparent,black_var(--antes,0px),black_calc(100%-var(--despues,0px)),transparent)]"
    >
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
