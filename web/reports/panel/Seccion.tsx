import type { ReactNode } from 'react'

interface SeccionProps {
  readonly titulo: string
  readonly children: ReactNode
}

export function Seccion({ titulo, children }: SeccionProps) {
  return (
    <section aria-label={titulo} className="grid gap-3">
      <h2 className="text-base font-semibold">{titulo}</h2>
      {children}
    </section>
  )
}
