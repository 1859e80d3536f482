/*
 * Gives a group of samples a titled section of its own, ruled off from the one above it.
 */
import type { ReactNode } from 'react'

interface ApartadoProps {
  readonly titulo: string
  readonly children: ReactNode
}

/** One family of components. */
export function Apartado({ titulo, children }: ApartadoProps) {
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-4 border-t py-8">
      <h2 className="text-lg font-semibold">{titulo}</h2>
      {children}
    </section>
  )
}
