import type { Fila } from '@/core/backend/Fila.ts'
import type { Cambio } from '@/core/cambios/abrirCanal.ts'

/** A change that the feed told of. */
export interface Noticia {
  readonly tabla: string
  readonly cambio: Pick<Cambio, 'eventType' | 'new' | 'old'>
}

interface Pedido {
  readonly id: string
  readonly order_items: readonly Pick<Fila<'order_items'>, 'id' | 'batch_id'>[]
}

/** The orders that the changes concern; null when one of them does not say, and it could be any. */
export function pedidosQueCambiaron(
  noticias: readonly Noticia[],
  abiertos: readonly Pedido[],
): ReadonlySet<string> | null {
  const ids = noticias.map((noticia) => pedidosDe(noticia, abiertos))
  return ids.includes(null) ? null : new Set(ids.flatMap((suyos) => suyos ?? []))
}

function pedidosDe({ tabla, cambio }: Noticia, abiertos: readonly Pedido[]): readonly string[] | null {
  const fila: Readonly<Record<string, unknown>> = cambio.eventType === 'DELETE' ? cambio.old : cambio.new
  const con = (tiene: (renglon: Pedido['order_items'][number], pedido: Pedido) => boolean) =>
    abiertos
      .filter((pedido) => pedido.order_items.some((renglon) => tiene(renglon, pedido)))
      .map(({ id }) => id)
  switch (tabla) {
    case 'orders':
      return uno(fila.id)
    case 'delivery_assignments':
      return uno(fila.order_id)
    case 'order_items':
      // Of a deleted line only its own id is known.
      return uno(fila.order_id) ?? (fila.id === undefined ? null : con(({ id }) => id === fila.id))
    case 'kitchen_crossed_items':
      return fila.order_item_id === undefined ? null : con(({ id }) => id === fila.order_item_id)
    case 'kitchen_completed_batches':
      return fila.batch_id === undefined
        ? null
        : con(({ batch_id }, { id }) => (batch_id ?? `legacy-${id}`) === fila.batch_id)
    default:
      return null
  }
}

const uno = (id: unknown): readonly string[] | null => (typeof id === 'string' ? [id] : null)
