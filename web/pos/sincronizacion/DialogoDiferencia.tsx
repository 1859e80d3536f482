import { useState } from 'react'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface DialogoDiferenciaProps {
  readonly onCerrar: () => void
  readonly onRegistrar: (nota: string) => void
}

/** Hands a refused operation to the managers, with a word on what happened. */
export function DialogoDiferencia({ onCerrar, onRegistrar }: DialogoDiferenciaProps) {
  const [nota, setNota] = useState('')
  return (
    <DialogoFormulario
      ancho="chico"
      titulo="Registrar como diferencia"
      descripcion="Queda en el registro de conflictos de la sucursal (para revisarlo en el corte) y sale de la cola de esta Caja."
      accion="Registrar"
      onEnviar={() => onRegistrar(nota.trim())}
      onCerrar={onCerrar}
    >
      <AreaTexto
        autoFocus
        rows={3}
        aria-label="Nota"
        placeholder="Nota (qué pasó)"
        value={nota}
        onChange={(evento) => setNota(evento.target.value)}
      />
    </DialogoFormulario>
  )
}
