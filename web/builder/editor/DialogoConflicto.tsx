/*
 * Wires the dialog for choosing between two designs to edicion: a choice goes to resolver and
 * putting it off goes to posponer. It does not close itself; it stays as abierto says.
 */
import type { EdicionSitio } from '@/builder/editor/EdicionSitio.ts'
import { DialogoElegirVersion } from '@/builder/guardado/DialogoElegirVersion.tsx'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'

interface DialogoConflictoProps {
  readonly edicion: EdicionSitio
  readonly abierto: boolean
}

/** Asks with which of two people's designs to go on, before one is written over the other. */
export function DialogoConflicto({ edicion, abierto }: DialogoConflictoProps) {
  async function seguirCon(cual: 'propio' | 'ajeno'): Promise<void> {
    try {
      // Awaited inside the try, so that a rejected promise also ends as a message.
      await edicion.resolver(cual)
    } catch (causa) {
      avisar.error(mensajeDeError(causa))
    }
  }

  return (
    <DialogoElegirVersion abierto={abierto} onPosponer={edicion.posponer} onElegir={seguirCon}>
      <p className="text-sm text-pretty">
        Ninguna se pierde: la que no elijas queda en «Historial de versiones».
      </p>
    </DialogoElegirVersion>
  )
}
