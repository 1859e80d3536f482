import { CircleAlert } from 'lucide-react'
import type { ReactNode } from 'react'

interface MensajeDeFormularioProps {
  /** For the fields that the message is about. */
  readonly id?: string
  readonly texto: string | null
  /** A way out. */
  readonly children?: ReactNode
}

/**
 * What went wrong with a form as a whole. It stands there empty from the start: screen readers announce only what
 * changes in a region that they know, and the button below it does not jump.
 */
export function MensajeDeFormulario({ id, texto, children }: MensajeDeFormularioProps) {
  return (
    <div
      id={id}
      aria-live="polite"
      className="-my-2 grid min-h-5 justify-items-start text-[0.8125rem] leading-5 text-destructive"
    >
      {texto && (
        <p className="flex gap-1.5">
          {/* A restaurant's own colour may be red too. */}
          <CircleAlert className="mt-0.5 size-4 shrink-0" aria-hidden />
          {texto}
        </p>
      )}
      {children}
    </div>
  )
}
