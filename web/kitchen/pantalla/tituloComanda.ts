import { etiquetaTipoPedido } from '@/core/pedidos/etiquetaTipoPedido.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import { nombreDePila } from '@/core/texto/nombreDePila.ts'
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
  // Beside the number a second name would only cost the card a row, and the kitchen the dish at the foot of the screen.
  const detalle = nombreDePila(comanda.customer_name) || null
  return { titulo, numero: folioCorto(comanda.order_number), detalle }
}
