import { useState } from 'react'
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
  const [ocupado, setOcupado] = useState(false)

  async function seguirCon(cual: 'propio' | 'ajeno'): Promise<void> {
    setOcupado(true)
    try {
      await edicion.resolver(cual)
    } catch (causa) {
      avisar.error(mensajeDeError(causa))
    }
    setOcupado(false)
  }

  return (
    <DialogoElegirVersion
      abierto={abierto}
      ocupado={ocupado}
      onPosponer={edicion.posponer}
      onElegir={(cual) => void seguirCon(cual)}
    >
      <p className="text-sm text-pretty">
        Ninguna se pierde: la que no elijas queda en «Historial de versiones».
      </p>
    </DialogoElegirVersion>
  )
}
