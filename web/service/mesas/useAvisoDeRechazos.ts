import { useEffect, useEffectEvent, useRef } from 'react'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { describirOperacion } from '@/pos/offline/describirOperacion.ts'
import { AVISO_DE_RECHAZOS, motivoDeRechazo } from '@/pos/sincronizacion/operacionesPorSubir.ts'
import { avisar } from '@/ui/avisos.tsx'

const DURACION_MS = 20_000

/**
 * Tells a waiter at once of what was refused: guests wait for it, and the kitchen has never heard of it. Whoever is
 * `resolviendo` sees it already, and the notice would lie over the buttons that settle it.
 */
export function useAvisoDeRechazos(
  rechazadas: readonly OperacionCola[],
  resolviendo: boolean,
  onResolver: () => void,
): void {
  const avisadas = useRef<ReadonlySet<string>>(new Set())
  const avisarNuevas = useEffectEvent(() => {
    const hayNuevas = rechazadas.some(({ op_id }) => !avisadas.current.has(op_id))
    avisadas.current = new Set(rechazadas.map(({ op_id }) => op_id))
    const [primera, ...otras] = rechazadas
    if (!primera || !hayNuevas || resolviendo) return
    // All of them: a long outage ends with many refusals in a moment, and each notice takes the place of the last.
    const titulos = rechazadas.map((op) => describirOperacion(op).titulo)
    avisar.error(`No se registró: ${titulos.join(', ')}`, {
      descripcion: otras.length > 0 ? 'Los motivos están en "Resolver".' : motivoDeRechazo(primera),
      accion: { texto: 'Resolver', alPulsar: onResolver },
      duracionMs: DURACION_MS,
      sobre: AVISO_DE_RECHAZOS,
    })
  })
  useEffect(() => {
    if (rechazadas) avisarNuevas()
  }, [rechazadas])
  useEffect(() => {
    if (resolviendo) avisar.retirar(AVISO_DE_RECHAZOS)
  }, [resolviendo])
}
