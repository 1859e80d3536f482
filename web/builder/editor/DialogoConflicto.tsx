import { useState } from 'react'
import type { EdicionSitio } from '@/builder/editor/EdicionSitio.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'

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
    <Dialogo
      abierto={abierto}
      onCambio={edicion.posponer}
      firme
      titulo="Alguien más cambió el sitio"
      descripcion="Mientras editabas se guardó otra versión, desde otra pestaña o por otra persona. ¿Con cuál sigues?"
      pie={
        <>
          <Button variant="outline" ocupado={ocupado} onClick={() => void seguirCon('ajeno')}>
            Ver la otra versión
          </Button>
          <Button ocupado={ocupado} onClick={() => void seguirCon('propio')}>
            Seguir con la mía
          </Button>
        </>
      }
    >
      <p className="text-sm text-pretty">
        Ninguna se pierde: la que no elijas queda a un paso, con el botón «Deshacer».
      </p>
    </Dialogo>
  )
}
