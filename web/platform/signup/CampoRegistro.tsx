import { type ReactNode, useId } from 'react'

/** What ties an input to the label and the error around it. */
interface Lazos {
  readonly id: string
  readonly 'aria-describedby': string
  readonly 'aria-invalid': true | undefined
}

interface CampoRegistroProps {
  readonly etiqueta: string
  readonly opcional?: boolean
  /** Whether the input stands out as wrong, with or without words of its own. */
  readonly malo?: boolean
  readonly error?: string | false | null
  readonly className?: string
  readonly children: (lazos: Lazos) => ReactNode
}

export function CampoRegistro({ etiqueta, opcional, malo, error, className, children }: CampoRegistroProps) {
  const id = useId()
  return (
    <div className={className}>
      <label htmlFor={id} className="mb-1.5 block text-sm font-medium">
        {etiqueta} {opcional && <span className="font-normal text-muted-foreground">(opcional)</span>}
      </label>
      {children({
        id,
        'aria-describedby': `${id}-error`,
        'aria-invalid': malo || Boolean(error) || undefined,
      })}
      {/* It stays on the page while it is empty: a screen reader tells only of what changes in it. */}
      <p id={`${id}-error`} aria-live="polite" className="text-sm text-destructive">
        {error && <span className="block pt-1.5">{error}</span>}
      </p>
    </div>
  )
}
