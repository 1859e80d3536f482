import type { ReactNode } from 'react'

interface MensajeDeFormularioProps {
  /** For the fields that the message is about. */
  readonly id?: string
  readonly children: ReactNode
}

/**
 * What went wrong with a form as a whole. It stands there empty from the start: screen readers announce only what
 * changes in a region that they know, and the button below it does not jump.
 */
export function MensajeDeFormulario({ id, children }: MensajeDeFormularioProps) {
  return (
    <div
      id={id}
      aria-live="polite"
      className="-my-2 grid min-h-5 justify-items-start text-[0.8125rem] leading-5 text-destructive"
    >
      {children}
    </div>
  )
}
