/*
 * Sets a step's heading above its explanation, which goes inside a paragraph and so must be inline
 * content.
 */
import type { ReactNode } from 'react'

interface TituloPasoProps {
  readonly titulo: string
  readonly children: ReactNode
}

export function TituloPaso({ titulo, children }: TituloPasoProps) {
  return (
    <div className="grid max-w-prose gap-1.5">
      <h2 className="font-display text-xl font-semibold text-balance">{titulo}</h2>
      <p className="text-pretty text-muted-foreground">{children}</p>
    </div>
  )
}
