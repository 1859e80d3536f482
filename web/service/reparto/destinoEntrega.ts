import { direccionSinReferencias } from '@/ordering/entrega/direccionSinReferencias.ts'
import type { Entrega } from '@/service/reparto/Entrega.ts'

/** Where the map is to lead: the order's place, or its address; null when it has neither. */
export function destinoEntrega({
  customer_address,
  delivery_lat,
  delivery_lng,
}: Pick<Entrega['order'], 'customer_address' | 'delivery_lat' | 'delivery_lng'>): string | null {
  const conPunto = Number.isFinite(delivery_lat) && Number.isFinite(delivery_lng)
  // 0,0 is what a missing place turns into on its way; nobody lives there.
  if (conPunto && (delivery_lat !== 0 || delivery_lng !== 0)) return `${delivery_lat},${delivery_lng}`
  return customer_address ? direccionSinReferencias(customer_address) : null
}
