import { agrupar } from '@/core/colecciones/agrupar.ts'
import { claveDeCuenta } from '@/core/pedidos/claveDeCuenta.ts'
import { juntarIndicaciones } from '@/core/pedidos/juntarIndicaciones.ts'
import type { ComandaPantalla, PedidoCocina } from '@/kitchen/comandas/ComandaPantalla.ts'
import { placaDePedido } from '@/kitchen/comandas/placaDePedido.ts'

/** Splits orders into the rounds in which they were sent, numbered at each table from the oldest on. */
export function armarComandas(
  pedidos: readonly PedidoCocina[],
  conCompras: ReadonlySet<string> | null,
): ComandaPantalla[] {
  const indicaciones = new Map(
    [...agrupar(pedidos, claveDeCuenta)].map(([cuenta, suyos]) => [
      cuenta,
      juntarIndicaciones(suyos.map(({ notes }) => notes)),
    ]),
  )
  return numerarRondas(
    pedidos.flatMap((pedido) =>
      rondasDePedido(pedido, indicaciones.get(claveDeCuenta(pedido)) ?? '', conCompras),
    ),
  )
}

function rondasDePedido(
  pedido: PedidoCocina,
  indicaciones: string,
  conCompras: ReadonlySet<string> | null,
): ComandaPantalla[] {
  const porRonda = agrupar(pedido.order_items, ({ batch_id }) => batch_id ?? `legacy-${pedido.id}`)
  return [...porRonda].map(([id, items]) => ({
    id,
    order_id: pedido.id,
    order_status: pedido.status,
    order_type: pedido.order_type,
    source: pedido.source,
    is_takeaway: pedido.is_takeaway,
    is_call_center: pedido.is_call_center,
    table_id: pedido.table_id,
    table_number: pedido.restaurant_tables?.table_number ?? null,
    order_number: pedido.order_number,
    customer_name: pedido.customer_name,
    created_at: items[0].created_at,
    indicaciones,
    placa: placaDePedido(pedido, conCompras),
    pagada: pedido.status === 'pagado',
    ...(items.some(({ recibido_en }) => recibido_en) && { quizaAvisada: true }),
    items,
  }))
}

function numerarRondas(comandas: readonly ComandaPantalla[]): ComandaPantalla[] {
  const rondas = new Map<string, number>()
  const porMesa = agrupar(
    comandas.filter(({ table_id, is_takeaway }) => table_id && !is_takeaway),
    ({ table_id }) => table_id,
  )
  for (const deLaMesa of porMesa.values()) {
    deLaMesa.sort(porAntiguedad).forEach(({ id }, i) => void rondas.set(id, i + 1))
  }
  return comandas.map((comanda) => {
    const ronda = rondas.get(comanda.id)
    return ronda ? { ...comanda, ronda } : comanda
  })
}

export function porAntiguedad(una: { created_at: string }, otra: { created_at: string }): number {
  return Date.parse(una.created_at) - Date.parse(otra.created_at)
}
