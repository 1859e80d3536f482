import { useEffect, useEffectEvent, useRef } from 'react'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { describirOperacion } from '@/pos/offline/describirOperacion.ts'
import { avisar } from '@/ui/avisos.tsx'

const DURACION_MS = 20_000

/** Tells a waiter at once of what was refused: guests wait for it, and the kitchen has never heard of it. */
export function useAvisoDeRechazos(rechazadas: readonly OperacionCola[], onResolver: () => void): void {
  const avisadas = useRef<ReadonlySet<string>>(new Set())
  const avisarNuevas = useEffectEvent(() => {
    for (const op of rechazadas) {
      if (avisadas.current.has(op.op_id)) continue
      avisar.error(`No se registró: ${describirOperacion(op).titulo}`, {
        ...(op.error && { descripcion: op.error }),
        accion: { texto: 'Resolver', alPulsar: onResolver },
        duracionMs: DURACION_MS,
      })
    }
    avisadas.current = new Set(rechazadas.map(({ op_id }) => op_id))
  })
  useEffect(() => {
    if (rechazadas) avisarNuevas()
  }, [rechazadas])
}
