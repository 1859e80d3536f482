/*
 * Edits the note of one ticket line as a local draft, which leaves through `onGuardar` on submit
 * only; closing in another way drops it.
 */
import { useId, useState } from 'react'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface DialogoNotaProps {
  /** The product that the note is about. */
  readonly nombre: string
  readonly nota: string
  readonly onGuardar: (nota: string) => void
  readonly onCerrar: () => void
}

/** Stands only while it is open, so it always begins with the line's own note. */
export function DialogoNota({ nombre, nota, onGuardar, onCerrar }: DialogoNotaProps) {
  // `nota` is read on mount only, so a later change of the prop does not reach the field.
  const [texto, setTexto] = useState(nota)
  const ayuda = useId()
  return (
    <DialogoFormulario
      titulo={`Nota para: ${nombre}`}
      accion="Guardar Nota"
      onEnviar={() => {
        // The text goes out as typed, even empty: `anotarLinea` trims it and removes the note when
        // nothing is left.
        onGuardar(texto)
        onCerrar()
      }}
      onCerrar={onCerrar}
      className="gap-2"
    >
      <AreaTexto
        autoFocus
        aria-label="Nota"
        aria-describedby={ayuda}
        value={texto}
        onChange={(evento) => setTexto(evento.target.value)}
        placeholder="Ej: Sin pepino, extra masago, término medio..."
      />
      <p id={ayuda} className="text-sm text-muted-foreground">
        Esta nota se enviará a cocina junto con el producto.
      </p>
    </DialogoFormulario>
  )
}
