import type { ComponentProps } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

export function Tarjeta({ className, ...resto }: ComponentProps<'section'>) {
  return (
    <section
      className={unirClases('rounded-xl border bg-card p-5 text-card-foreground', className)}
      {...resto}
    />
  )
}
