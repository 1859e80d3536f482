import { clsx } from 'clsx'
import type { ReactNode } from 'react'

interface MarcoMaquetaProps {
  readonly children: ReactNode
  /** Makes it a single picture for a screen reader, which would read the sample's texts one by one. */
  readonly etiqueta?: string
  readonly className?: string
}

export function MarcoMaqueta({ children, etiqueta, className }: MarcoMaquetaProps) {
  return (
    <div
      {...(etiqueta && { role: 'img', 'aria-label': etiqueta })}
      className={clsx('select-none rounded-4xl', className)}
    >
      {children}
    </div>
  )
}
