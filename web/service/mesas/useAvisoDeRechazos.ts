import { useEffect, useEffectEvent, useRef } from 'react'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { describirOperacion } from '@/pos/offline/describirOperacion.ts'
import { AVISO_DE_RECHAZOS, motivoDeRechazo } from '@/pos/sincronizacion/operacionesPorSubir.ts'
import { avisar } from '@/ui/avisos.tsx'

const DURACION_MS = 20_000

/** Tells a waiter at once of what was refused: guests wait for it, and the kitchen has never heard of it. */
export function useAvisoDeRechazos(rechazadas: readonly OperacionCola[], onResolver: () => void): void {
  const avisadas = useRef<ReadonlySet<string>>(new Set())
  const avisarNuevas = useEffectEvent(() => {
    const [primera, ...otras] = rechazadas.filter(({ op_id }) => !avisadas.current.has(op_id))
    avisadas.current = new Set(rechazadas.map(({ op_id }) => op_id))
    if (!primera) return
    const titulos = [primera, ...otras].map((op) => describirOperacion(op).titulo)
    avisar.error(`No se registró: ${titulos.join(', ')}`, {
      descripcion: otras.length > 0 ? 'Los motivos están en "Resolver".' : motivoDeRechazo(primera),
      accion: { texto: 'Resolver', alPulsar: onResolver },
      duracionMs: DURACION_MS,
      // A long outage ends with many refusals at once. One on top of the other, they would cover what settles them.
      sobre: AVISO_DE_RECHAZOS,
    })
  })
  useEffect(() => {
    if (rechazadas) avisarNuevas()
  }, [rechazadas])
}
