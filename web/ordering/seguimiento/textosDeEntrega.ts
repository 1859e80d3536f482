import type { EntregaEnVivo } from '@/ordering/seguimiento/consultarEntrega.ts'

/** Older than this, the driver's place is not where he is. */
const VIEJA_MS = 45_000

/** Nobody comes any more, and nobody waits for him. */
export const haTerminado = (estado: string | undefined): boolean =>
  estado === 'delivered' || estado === 'cancelled'

export function tituloDeEntrega(estado: string | undefined): string {
  switch (estado) {
    case 'delivered':
      return 'Pedido entregado 🎉'
    case 'cancelled':
      return 'Pedido cancelado'
    case 'en_route':
      return 'Tu pedido va en camino'
    default:
      return 'Preparando tu entrega'
  }
}

/** What stands under the title: what went wrong, else what is known of the driver. */
export function renglonDeEntrega(
  entrega: EntregaEnVivo | undefined,
  mensaje: string | null,
  ahora: number,
): string {
  if (haTerminado(entrega?.status)) return entrega?.address ?? ''
  if (mensaje) return mensaje
  if (!entrega?.driver) return 'Esperando ubicación del repartidor…'
  if (ahora - Date.parse(entrega.driver.updated_at) > VIEJA_MS) return 'Actualizando ubicación…'
  return entrega.address || 'En ruta a tu dirección'
}
