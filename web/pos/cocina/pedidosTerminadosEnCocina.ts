import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodoPorIds } from '@/core/backend/traerTodo.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'

const UN_DIA_MS = 86_400_000

interface PedidoEnCocina {
  readonly id: string
  readonly order_items: readonly { readonly id: string; readonly batch_id: string | null }[]
}

/** The ids of the orders of which the kitchen has finished every line. It throws when the backend does not say. */
export async function pedidosTerminadosEnCocina(pedidos: readonly PedidoEnCocina[]): Promise<Set<string>> {
  const renglones = pedidos.flatMap(({ order_items }) => order_items.map(({ id }) => id))
  if (renglones.length === 0) return new Set()
  const susRondas = pedidos.flatMap(({ id, order_items }) =>
    order_items.map(({ batch_id }) => rondaDe(id, batch_id)),
  )
  const desde = new Date(ahoraServidor() - UN_DIA_MS).toISOString()
  const [tachados, rondas] = await Promise.all([
    traerTodoPorIds(renglones, (ids) =>
      clienteBackend
        .from('kitchen_crossed_items')
        .select('order_item_id')
        .in('order_item_id', ids)
        .order('order_item_id'),
    ),
    traerTodoPorIds([...new Set(susRondas)], (ids) =>
      clienteBackend
        .from('kitchen_completed_batches')
        .select('batch_id')
        .in('batch_id', ids)
        .gte('completed_at', desde)
        .order('id'),
    ),
  ])
  const listos = new Set(tachados.map(({ order_item_id }) => order_item_id))
  const rondasListas = new Set(rondas.map(({ batch_id }) => batch_id))
  return new Set(
    pedidos
      .filter(
        ({ id, order_items }) =>
          order_items.length > 0 &&
          order_items.every(
            (renglon) => listos.has(renglon.id) || rondasListas.has(rondaDe(id, renglon.batch_id)),
          ),
      )
      .map(({ id }) => id),
  )
}

const rondaDe = (pedido: string, ronda: string | null): string => ronda ?? `legacy-${pedido}`
