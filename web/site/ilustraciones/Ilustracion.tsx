/*
 * Gives the drawings a common frame: a grid of 48 by 48 units and round-ended outlines in the
 * surrounding text colour, hidden from screen readers.
 */
import type { ReactNode } from 'react'

export interface IlustracionProps {
  /** Size and colour. */
  readonly className?: string
}

/** A drawing that only decorates. */
export function Ilustracion({ className, children }: IlustracionProps & { readonly children: ReactNode }) {
  return (
    <svg
      viewBox="0 0 48 48"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.6}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden
      className={className}
    >
      {children}
    </svg>
  )
}
