import type { ReactNode } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

interface ContenedorProps {
  readonly children: ReactNode
  /** Only as wide as a text may be to be read with ease. */
  readonly angosto?: boolean
  readonly className?: string | undefined
}

/** The centred column in which a section's content stands. */
export function Contenedor({ children, angosto = false, className }: ContenedorProps) {
  return (
    <div
      className={unirClases('mx-auto w-full px-5 sm:px-8', angosto ? 'max-w-3xl' : 'max-w-6xl', className)}
    >
      {children}
    </div>
  )
}
