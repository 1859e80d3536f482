/*
 * Shows the error of a form field and links it to its control for screen readers.
 */
import { CircleAlert } from 'lucide-react'

/** Ties a control to what is wrong with it. */
export function lazosDeError(campo: string, error: string | undefined) {
  return error ? ({ 'aria-invalid': true, 'aria-describedby': `err-${campo}` } as const) : {}
}

interface ErrorDeCampoProps {
  readonly campo: string
  readonly error: string | undefined
}

/**
 * The paragraph's id has to match the one `lazosDeError` builds: both turn 'nombre' into
 * 'err-nombre', so give them the same `campo`.
 */
export function ErrorDeCampo({ campo, error }: ErrorDeCampoProps) {
  if (!error) return null
  return (
    <p id={`err-${campo}`} role="alert" className="flex gap-1.5 text-sm text-destructive">
      <CircleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
      <span>{error}</span>
    </p>
  )
}
