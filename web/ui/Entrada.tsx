import type { ComponentProps } from 'react'
import { useCampo } from '@/ui/Campo.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/** The chosen field is framed in ink, not in the restaurant's colour: in red it would look like one with an error. */
export const estiloEntrada = `w-full rounded-lg border border-input bg-card px-3 text-base text-ellipsis text-foreground
  transition-[border-color,box-shadow] placeholder:text-muted-foreground aria-invalid:border-destructive
  aria-invalid:inset-ring aria-invalid:inset-ring-destructive focus-visible:border-foreground
  focus-visible:outline-1 focus-visible:outline-offset-0 focus-visible:outline-foreground disabled:opacity-60 sm:text-sm`

// The backend's columns hold at least this much of what is typed into an order or about a customer: a longer text would
// be refused once it is written.
const LARGO_LINEA = 200
const LARGO_TEXTO = 1000

export function Entrada({ className, ...resto }: ComponentProps<'input'>) {
  return (
    <input
      {...useCampo()}
      maxLength={LARGO_LINEA}
      // React sets the focus and leaves no attribute; a dialog looks for this one.
      data-autofocus={resto.autoFocus || undefined}
      className={unirClases(estiloEntrada, 'h-11', className)}
      {...resto}
    />
  )
}

export function AreaTexto({ className, ...resto }: ComponentProps<'textarea'>) {
  return (
    <textarea
      {...useCampo()}
      maxLength={LARGO_TEXTO}
      data-autofocus={resto.autoFocus || undefined}
      className={unirClases(estiloEntrada, 'field-sizing-content max-h-72 min-h-24 py-2.5', className)}
      {...resto}
    />
  )
}
