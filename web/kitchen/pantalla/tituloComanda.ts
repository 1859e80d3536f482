import { etiquetaTipoPedido } from '@/core/pedidos/etiquetaTipoPedido.ts'
import type { CabezaDeComanda } from '@/kitchen/comandas/ComandaPantalla.ts'

/** What a card is called, and what tells it from others like it. */
export function tituloComanda(comanda: CabezaDeComanda): { titulo: string; detalle: string | null } {
  const { titulo, esMesa } = etiquetaTipoPedido(comanda)
  if (esMesa) return { titulo, detalle: (comanda.ronda ?? 1) > 1 ? `Ronda ${comanda.ronda}` : null }
  const nombre = comanda.customer_name?.trim().split(/\s+/).slice(0, 2).join(' ')
  return { titulo, detalle: nombre || null }
}
