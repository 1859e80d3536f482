import { useEffect, useEffectEvent, useRef } from 'react'
import { accesoEntregas } from '@/service/reparto/accesoEntregas.ts'
import type { Entrega } from '@/service/reparto/Entrega.ts'
import type { EstadoPorEnviar } from '@/service/reparto/EstadoPorEnviar.ts'
import type { Entregas } from '@/service/reparto/useEntregas.ts'
import { avisar } from '@/ui/avisos.tsx'

/**
 * Tells a driver of deliveries that leave his list and were not made: he may be riding to one. Of those with a press in the
 * queue the queue tells.
 */
export function useEntregasPerdidas(
  { entregas, recordadas }: Pick<Entregas, 'entregas' | 'recordadas'>,
  pendientes: readonly EstadoPorEnviar[],
): void {
  const vistas = useRef<readonly Entrega[]>([])
  /** Those that were in the queue at any time since the last reading. */
  const enCola = useRef<ReadonlySet<string>>(new Set())
  useEffect(() => {
    enCola.current = new Set([...enCola.current, ...pendientes.map(({ id }) => id)])
  }, [pendientes])
  const alLeer = useEffectEvent((leidas: readonly Entrega[]) => {
    const perdidas = vistas.current.filter(
      ({ id }) => !enCola.current.has(id) && !leidas.some((otra) => otra.id === id),
    )
    vistas.current = leidas
    enCola.current = new Set(pendientes.map(({ id }) => id))
    void avisarEntregasPerdidas(perdidas).then((sinSaber) => {
      // Asked about again after the next reading.
      vistas.current = [...vistas.current, ...sinSaber]
    })
  })
  // They may have left the list while the page was closed, and come from the device later than the list from the backend.
  useEffect(() => {
    vistas.current = [...vistas.current, ...recordadas]
  }, [recordadas])
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was remembered is compared as soon as it is known
  useEffect(() => {
    if (entregas) alLeer(entregas)
  }, [entregas, recordadas])
}

/** Gives those of which nobody could say what has become of them. */
async function avisarEntregasPerdidas(perdidas: readonly Entrega[]): Promise<readonly Entrega[]> {
  const sinSaber = await Promise.all(
    perdidas.map(async (entrega) => {
      const { id, order } = entrega
      const { status, error } = await accesoEntregas.leerEstado(id)
      if (error) return entrega
      if (status !== null && status !== 'cancelled') return []
      const { customer_name, customer_address } = order
      const que = status ? 'fue cancelada' : 'ya no está asignada a ti'
      // Browsers refuse sounds on a page that nobody has touched yet.
      void new Audio('/sounds/sonidococina.mp3').play().catch(() => {})
      avisar.error(`La entrega ${customer_name ? `de ${customer_name} ` : ''}${que}`, {
        descripcion: `Ya no vayas${customer_address ? ` a ${customer_address}` : ''}.`,
        sobre: id,
        // The phone may be in a pocket.
        duracionMs: Number.POSITIVE_INFINITY,
      })
      return []
    }),
  )
  return sinSaber.flat()
}
