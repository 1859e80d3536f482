import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'

interface PageHeaderProps {
  readonly titulo: string
  /** What the page is called where the title says something else. */
  readonly pagina?: string
  readonly icono?: LucideIcon
  /** One line; where it is cut, the pointer shows it whole. */
  readonly descripcion?: string
  /** The screen's actions. */
  readonly children?: ReactNode
}

/** The title row of a screen. */
export function PageHeader({
  titulo,
  pagina = titulo,
  icono: Icono,
  descripcion,
  children,
}: PageHeaderProps) {
  useTitulo(pagina)
  return (
    <div className="mb-3 flex flex-wrap items-center justify-between gap-x-6 gap-y-3 md:mb-5">
      {/* On a phone a long title takes two lines beside its action, which would stand in a row of its own. */}
      <div className="flex min-h-11 min-w-0 grow items-center gap-3 max-md:basis-40">
        {Icono && <Icono aria-hidden className="size-6 shrink-0 text-enfasis" strokeWidth={1.75} />}
        <h1 className="text-xl font-semibold text-balance md:text-2xl">{titulo}</h1>
        {descripcion && (
          // Without a width of its own it takes what the title and the actions leave, and pushes neither away.
          <p title={descripcion} className="hidden w-0 grow truncate text-sm text-muted-foreground md:block">
            {descripcion}
          </p>
        )}
      </div>
      {children && <div className="flex flex-wrap items-center gap-2">{children}</div>}
    </div>
  )
}
