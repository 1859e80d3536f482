/*
 * Turns the state of saving into an icon with a short text.
 */
import { Check, CloudOff, LoaderCircle } from 'lucide-react'
import type { EstadoGuardado } from '@/builder/guardado/GuardadoEnCadena.ts'

interface InsigniaGuardadoProps {
  readonly estado: EstadoGuardado
  readonly sinPublicar: boolean
}

/** Tells whether what one sees is kept, and whether the public sees it. */
export function InsigniaGuardado({ estado, sinPublicar }: InsigniaGuardadoProps) {
  const { icono: Icono, texto, clase } = aspecto(estado, sinPublicar)
  // As a `status` region, it has changes of the text read out by screen readers. On narrow windows
  // the text is hidden from the eye only.
  return (
    <p role="status" title={texto} className="flex items-center gap-1.5 px-1 text-sm text-muted-foreground">
      <Icono aria-hidden className={`size-4 shrink-0 ${clase}`} />
      <span className="max-lg:sr-only">{texto}</span>
    </p>
  )
}

function aspecto(estado: EstadoGuardado, sinPublicar: boolean) {
  switch (estado) {
    // A failure is shown whether or not there is something to publish; `sinPublicar` makes a
    // difference only once everything is stored.
    case 'error':
      return { icono: CloudOff, texto: 'No se guardó', clase: 'text-destructive' }
    case 'listo':
      return {
        icono: Check,
        texto: sinPublicar ? 'Borrador guardado · sin publicar' : 'Todo publicado',
        clase: 'text-success',
      }
    // A change that waits and one on its way look alike to the person.
    case 'pendiente':
    case 'guardando':
      return { icono: LoaderCircle, texto: 'Guardando…', clase: 'animate-spin' }
  }
}
