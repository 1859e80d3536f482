import { DialogoElegirVersion } from '@/builder/guardado/DialogoElegirVersion.tsx'
import type { EdicionIA } from '@/builder/ia/revision/EdicionIA.ts'
import { avisar } from '@/ui/avisos.tsx'

interface DialogoCambioAjenoProps {
  readonly edicion: EdicionIA
  readonly abierto: boolean
}

/** Asks with which of two people's versions to go on. The other one can be had back from the message that follows. */
export function DialogoCambioAjeno({ edicion, abierto }: DialogoCambioAjenoProps) {
  function seguirCon(cual: 'propio' | 'ajeno'): void {
    const otra = edicion.resolver(cual)
    avisar.nota(cual === 'propio' ? 'Sigues con tu versión' : 'Ves la otra versión', {
      sobre: 'version-ajena',
      duracionMs: Number.POSITIVE_INFINITY,
      accion: { texto: 'Cambiar a la otra', alPulsar: () => edicion.cambiar(() => otra) },
    })
  }
  return <DialogoElegirVersion abierto={abierto} onPosponer={edicion.posponer} onElegir={seguirCon} />
}
