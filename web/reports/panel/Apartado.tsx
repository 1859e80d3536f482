import type { ReactNode } from 'react'

interface ApartadoProps {
  readonly titulo: string
  readonly children: ReactNode
}

/** A titled part of the home panel. */
export function Apartado({ titulo, children }: ApartadoProps) {
  return (
    <section aria-label={titulo} className="grid gap-3">
      <h2 className="text-base font-semibold">{titulo}</h2>
      {children}
    </section>
  )
}
