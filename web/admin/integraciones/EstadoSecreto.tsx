import type { PistaDeLlave } from '@/admin/integraciones/Integracion.ts'
import { ChipEstado } from '@/ui/ChipEstado.tsx'

/** Whether a secret is stored, and how it ends, so that people know which one it is. */
export function EstadoSecreto({ set, last4 }: PistaDeLlave) {
  return (
    <ChipEstado tono={set ? 'exito' : 'neutro'}>
      {set ? `Configurado${last4 ? ` · termina en ${last4}` : ''}` : 'Sin configurar'}
    </ChipEstado>
  )
}
