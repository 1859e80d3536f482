import type { LucideIcon } from 'lucide-react'
import { Button, type ButtonProps } from '@/ui/Button.tsx'

interface BotonIconoProps extends Omit<ButtonProps, 'children' | 'size' | 'asChild' | 'aria-label'> {
  readonly icono: LucideIcon
  /** What the button does, and to what: "Eliminar Tacos al pastor". Also shown when the pointer rests on it. */
  readonly etiqueta: string
}

/** A button that shows a pictogram and nothing else. */
export function BotonIcono({ icono: Icono, etiqueta, ...resto }: BotonIconoProps) {
  return (
    <Button variant="ghost" size="icon" title={etiqueta} aria-label={etiqueta} {...resto}>
      <Icono aria-hidden />
    </Button>
  )
}
