/*
 * Shows how far a delivery has come, with a second badge while a press of the driver's is still
 * unsent. Whatever is not `en_route` reads as "Pendiente", so a delivered or cancelled one has to
 * be left out before it gets here.
 */
import { CloudOff } from 'lucide-react'
import type { EntregaMostrada } from '@/service/reparto/Entrega.ts'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface EstadoDeEntregaProps {
  readonly entrega: EntregaMostrada
  readonly className?: string
}

export function EstadoDeEntrega({ entrega, className }: EstadoDeEntregaProps) {
  return (
    <span className={unirClases('flex flex-wrap items-center gap-1.5', className)}>
      {entrega.status === 'en_route' ? (
        <ChipEstado tono="alerta">En Camino</ChipEstado>
      ) : (
        <ChipEstado tono="neutro">Pendiente</ChipEstado>
      )}
      {entrega.pendienteEnvio && (
        <Insignia tono="peligro">
          <CloudOff aria-hidden />
          Pendiente de enviar
        </Insignia>
      )}
    </span>
  )
}
