import type { ComponentProps } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

/** As a grid it has one column, which grows no wider than the card. */
export function Tarjeta({ className, ...resto }: ComponentProps<'section'>) {
  return (
    <section
      className={unirClases(
        'grid-cols-[minmax(0,1fr)] rounded-xl border bg-card p-5 text-card-foreground',
        className,
      )}
      {...resto}
    />
  )
}
