import { DialogoElegirVersion } from '@/builder/guardado/DialogoElegirVersion.tsx'
import type { RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { textoErrorSitioIA } from '@/builder/ia/llamarSitioIA.ts'
import type { EdicionIA } from '@/builder/ia/revision/EdicionIA.ts'
import { avisar } from '@/ui/avisos.tsx'

interface DialogoCambioAjenoProps {
  readonly edicion: EdicionIA
  readonly abierto: boolean
  /** Keeps a version, whichever of them gives way in the end. */
  readonly onApartar: (revision: RevisionIA) => Promise<void>
}

/** Asks with which of two people's versions to go on. The other one can be had back from the message that follows. */
export function DialogoCambioAjeno({ edicion, abierto, onApartar }: DialogoCambioAjenoProps) {
  async function seguirCon(cual: 'propio' | 'ajeno'): Promise<void> {
    try {
      const otra = await edicion.resolver(cual, onApartar)
      avisar.nota(cual === 'propio' ? 'Sigues con tu versión' : 'Ves la otra versión', {
        sobre: 'version-ajena',
        duracionMs: Number.POSITIVE_INFINITY,
        accion: { texto: 'Cambiar a la otra', alPulsar: () => edicion.cambiar(() => otra) },
      })
    } catch (causa) {
      avisar.error(await textoErrorSitioIA(causa))
    }
  }
  return (
    <DialogoElegirVersion abierto={abierto} onPosponer={edicion.posponer} onElegir={seguirCon}>
      <p className="text-sm text-pretty">
        El diseño que no elijas queda en el editor visual, en «Historial de versiones».
      </p>
    </DialogoElegirVersion>
  )
}
