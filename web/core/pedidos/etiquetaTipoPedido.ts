import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'

export interface EtiquetaTipoPedido {
  /** Upper-case, for paper. */
  readonly titulo: string
  readonly corto: string
  readonly esMesa: boolean
}

export function etiquetaTipoPedido(pedido: {
  readonly order_type?: string | null
  readonly is_takeaway?: boolean | null
  readonly table_number?: number | null
  readonly source?: string | null
}): EtiquetaTipoPedido {
  const etiqueta = (corto: string, esMesa = false) => ({ titulo: corto.toUpperCase(), corto, esMesa })
  if (pedido.order_type === 'delivery') return etiqueta(tiposDePedido.delivery)
  if (!pedido.is_takeaway && pedido.table_number) return etiqueta(`Mesa ${pedido.table_number}`, true)
  return etiqueta(pedido.source === 'web' ? 'Recoge' : tiposDePedido.pickup)
}
