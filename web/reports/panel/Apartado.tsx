import type { ReactNode, Ref } from 'react'

interface ApartadoProps {
  readonly titulo: string
  readonly ref?: Ref<HTMLElement>
  readonly children: ReactNode
}

/** A titled part of the home panel. */
export function Apartado({ titulo, ref, children }: ApartadoProps) {
  return (
    <section ref={ref} aria-label={titulo} className="grid gap-3">
      <h2 className="text-base font-semibold">{titulo}</h2>
      {children}
    </section>
  )
}
