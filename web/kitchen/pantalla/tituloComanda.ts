import { etiquetaTipoPedido } from '@/core/pedidos/etiquetaTipoPedido.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import type { CabezaDeComanda } from '@/kitchen/comandas/ComandaPantalla.ts'

interface TituloComanda {
  readonly titulo: string
  /** What leaves the house is called by this number at the till, at the tables and on the bag. */
  readonly numero: string | null
  readonly detalle: string | null
}

/** What a card is called, and what tells it from others like it. */
export function tituloComanda(comanda: CabezaDeComanda): TituloComanda {
  const { titulo, esMesa } = etiquetaTipoPedido(comanda)
  if (esMesa)
    return { titulo, numero: null, detalle: (comanda.ronda ?? 1) > 1 ? `Ronda ${comanda.ronda}` : null }
  const nombre = comanda.customer_name?.trim().split(/\s+/).slice(0, 2).join(' ')
  return { titulo, numero: folioCorto(comanda.order_number), detalle: nombre || null }
}
