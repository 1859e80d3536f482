import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'
import type { PedidoPorCancelar } from '@/pos/cancelacion/CancelOrderModal.tsx'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'

/** An open order as whoever cancels it tells it from the others. A driver may have handed it over. */
export function pedidoPorCancelar(pedido: PedidoAbierto, entregado = false): PedidoPorCancelar {
  const deFuera = pedido.source === 'web' || pedido.is_call_center || pedido.order_type === 'delivery'
  const piezas = pedido.order_items.reduce((suma, { quantity }) => suma + quantity, 0)
  return {
    id: pedido.id,
    etiqueta: `#${pedido.order_number || pedido.id.slice(0, 6)} · ${cuantos(piezas, 'producto')}`,
    total: redondearCentavos(Number(pedido.total) - Number(pedido.discount_amount)),
    piezas,
    entregado,
    paidOnline: pedido.paid_online,
    branchId: pedido.branch_id,
    ...(deFuera &&
      !entregado &&
      pedido.customer_phone && {
        loEspera: [pedido.customer_name, formatearTelefono(pedido.customer_phone)].filter(Boolean).join(', '),
      }),
  }
}
