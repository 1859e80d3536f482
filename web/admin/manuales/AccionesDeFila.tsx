import { Pencil, Trash2 } from 'lucide-react'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface AccionesDeFilaProps {
  readonly nombre: string
  readonly onEditar: () => void
  readonly onEliminar: () => void
  readonly className?: string
}

/** Shown while the pointer or the keyboard is on the row around them, which is a `group`; always where fingers press. */
export function AccionesDeFila({ nombre, onEditar, onEliminar, className }: AccionesDeFilaProps) {
  return (
    <span
      className={unirClases(
        `flex shrink-0 text-muted-foreground group-focus-within:opacity-100 group-hover:opacity-100
         pointer-fine:opacity-0`,
        className,
      )}
    >
      <BotonIcono icono={Pencil} etiqueta={`Editar ${nombre}`} onClick={onEditar} />
      <BotonIcono icono={Trash2} etiqueta={`Eliminar ${nombre}`} onClick={onEliminar} />
    </span>
  )
}
