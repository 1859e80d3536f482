/*
 * Draws one list item with a mark, a name, optional details and the buttons to edit and delete.
 * What the buttons do is left to the caller; the row itself only remembers that a deletion is
 * under way.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { PuntoDeArea } from '@/admin/checklists/PuntoDeArea.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'

interface FilaConfiguradaProps {
  readonly nombre: string
  /** What stands before the name: the area's colour unless something else is given. */
  readonly color?: string | null
  /**
   * Only null or undefined gives way to the coloured dot; a 0 is shown as a mark.
   */
  readonly marca?: ReactNode
  /** Figures and badges below the name. */
  readonly datos?: ReactNode
  /**
   * Cut to one line on the screen, with the full text in its title; null or empty text leaves the
   * line out.
   */
  readonly descripcion: string | null
  readonly onEditar: () => void
  readonly onEliminar: () => Promise<void>
}

/** A row of the configuration, with its two buttons. */
export function FilaConfigurada({
  nombre,
  color,
  marca,
  datos,
  descripcion,
  onEditar,
  onEliminar,
}: FilaConfiguradaProps) {
  const [eliminando, setEliminando] = useState(false)
  return (
    <li className="flex items-start gap-3 py-2 pr-1.5 pl-4">
      <span className="flex h-6 items-center text-sm text-muted-foreground tabular-nums">
        {marca ?? <PuntoDeArea color={color} />}
      </span>
      <div className="grid min-w-0 flex-1 gap-1">
        <p className="font-medium wrap-break-word">{nombre}</p>
        <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1 text-sm text-muted-foreground empty:hidden">
          {datos}
          {descripcion && (
            <p title={descripcion} className="max-w-full truncate">
              {descripcion}
            </p>
          )}
        </div>
      </div>
      <div className="flex shrink-0">
        <BotonIcono icono={Pencil} etiqueta={`Editar ${nombre}`} onClick={onEditar} />
        <BotonIcono
          icono={Trash2}
          etiqueta={`Eliminar ${nombre}`}
          disabled={eliminando}
          onClick={async () => {
            // Set before the wait, so that a second click cannot start the same deletion again.
            setEliminando(true)
            await onEliminar()
            // The row may still be there when the promise resolves, and then its button has to
            // work again.
            setEliminando(false)
          }}
        />
      </div>
    </li>
  )
}
