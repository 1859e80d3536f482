/*
 * Draws a short label as a rounded pill, in colours for a light ground or a dark one.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'

interface EtiquetaPildoraProps {
  readonly children: ReactNode
  /** On a dark background. */
  readonly oscuro?: boolean
}

/**
 * The dot before the text is decoration and hidden from screen readers, which get only the
 * children.
 */
export function EtiquetaPildora({ children, oscuro = false }: EtiquetaPildoraProps) {
  return (
    <span
      className={clsx(
        'inline-flex items-center gap-2 rounded-full px-3 py-1.5 font-semibold text-xs uppercase leading-none tracking-[0.12em]',
        oscuro ? 'bg-white/12 text-white/90' : 'bg-marino/8 text-marino',
      )}
    >
      <span aria-hidden className="size-1.5 rounded-full bg-brasa" />
      {children}
    </span>
  )
}
