/*
 * Asks for a reason and passes it with the assignment to rechazarAsignacion, closing the matter
 * through onRechazado only if that succeeds.
 */
import { useState } from 'react'
import { rechazarAsignacion } from '@/admin/checklists/asignaciones/cambiosDeAsignacion.ts'
import type { Asignacion } from '@/admin/checklists/leerChecklists.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface DialogoRechazoProps {
  readonly asignacion: Asignacion
  readonly onRechazado: () => void
  readonly onCerrar: () => void
}

/** Sends a finished checklist back to whoever did it. */
export function DialogoRechazo({ asignacion, onRechazado, onCerrar }: DialogoRechazoProps) {
  const [motivo, setMotivo] = useState('')

  async function rechazar(): Promise<void> {
    // A reason of nothing but spaces or line breaks counts as missing, because the employee is to
    // read it.
    if (!motivo.trim()) return avisar.error('Indica el motivo del rechazo')
    // The reason is sent without the blanks around it. A falsy answer means that the rejection did
    // not go through: the dialog then stays open and keeps the text for another try.
    if (await rechazarAsignacion(asignacion, motivo.trim())) onRechazado()
  }

  return (
    <DialogoFormulario
      titulo="Rechazar checklist"
      descripcion="El empleado verá el motivo y deberá rehacer el checklist."
      accion="Rechazar"
      destructiva
      onEnviar={rechazar}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Motivo del rechazo *">
        <AreaTexto
          autoFocus
          rows={3}
          placeholder="Ej: La foto de la plancha no se ve; toma otra de cerca."
          value={motivo}
          onChange={({ target }) => setMotivo(target.value)}
        />
      </Campo>
    </DialogoFormulario>
  )
}
