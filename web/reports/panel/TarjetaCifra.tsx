import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TarjetaCifraProps {
  readonly titulo: string
  readonly a: string
  /** Null until it is known: a dash stands there, never a nought. */
  readonly cifra: string | null
  readonly negativa?: boolean
  /** Stands beside the figure. */
  readonly junto?: ReactNode
  readonly children: ReactNode
}

/** A figure of the home panel. The whole card leads to where it comes from; links inside it go their own way. */
export function TarjetaCifra({ titulo, a, cifra, negativa, junto, children }: TarjetaCifraProps) {
  return (
    <Tarjeta className="relative flex flex-col gap-1 hover:border-input max-md:p-4">
      <h2 className="text-sm text-muted-foreground">
        <Link to={a} className="rounded-xl after:absolute after:inset-0 after:rounded-xl">
          {titulo}
        </Link>
      </h2>
      <p className="flex flex-wrap items-baseline gap-x-3">
        <span
          className={unirClases(
            'font-display text-3xl font-bold tabular-nums',
            negativa && 'text-destructive',
          )}
        >
          {cifra ?? '—'}
        </span>
        {junto}
      </p>
      <div className="grid gap-1.5 text-sm text-muted-foreground">{children}</div>
    </Tarjeta>
  )
}
