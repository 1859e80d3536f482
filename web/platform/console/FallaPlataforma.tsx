import { CircleAlert } from 'lucide-react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'

/** Stands in place of what could not be read, while it is asked for again. */
export function FallaPlataforma({ causa }: { readonly causa: unknown }) {
  return (
    <p role="alert" className="flex gap-2 py-6 text-destructive">
      <CircleAlert aria-hidden className="mt-0.5 size-5 shrink-0" />
      {mensajeDeError(causa)}
    </p>
  )
}
