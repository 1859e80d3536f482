import { accesoEntregas } from '@/service/reparto/accesoEntregas.ts'
import type { Entrega } from '@/service/reparto/Entrega.ts'
import { avisar } from '@/ui/avisos.tsx'

/**
 * Tells a driver of deliveries that have left his list and were not made: he may be riding to one. Gives those of which
 * nobody could say what has become of them.
 */
export async function avisarEntregasPerdidas(perdidas: readonly Entrega[]): Promise<readonly Entrega[]> {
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
