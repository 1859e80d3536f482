import { CircleAlert } from 'lucide-react'
import type { ReactNode } from 'react'

interface MensajeDeFormularioProps {
  /** The id by which fields name the message in `aria-describedby`. */
  readonly id?: string
  readonly texto: string | null
  /** A link or button that leads on. */
  readonly children?: ReactNode
}

/**
 * What went wrong with a form as a whole. The region is there from the start, though empty: screen readers announce
 * only what changes in a region that they know, and the button below does not jump.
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
          {/* The icon marks an error where the restaurant's own colour is red too. */}
          <CircleAlert className="mt-0.5 size-4 shrink-0" aria-hidden />
          {texto}
        </p>
      )}
      {children}
    </div>
  )
}
