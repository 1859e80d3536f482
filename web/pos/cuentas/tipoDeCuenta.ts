/*
 * Hands the four fields of an open account that decide its kind to the shared labelling function,
 * under the names it takes.
 */
import { type EtiquetaTipoPedido, etiquetaTipoPedido } from '@/core/pedidos/etiquetaTipoPedido.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

export function tipoDeCuenta(cuenta: CuentaAbierta): EtiquetaTipoPedido {
  return etiquetaTipoPedido({
    order_type: cuenta.orderType,
    is_takeaway: cuenta.isTakeaway,
    table_number: cuenta.tableNumber,
    source: cuenta.source,
  })
}
