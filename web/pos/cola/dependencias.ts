import type { OperacionCola, PayloadsCola, TipoOperacion } from '@/pos/cola/OperacionCola.ts'

/** An operation that is about to be captured. */
export type OperacionNueva<Tipo extends TipoOperacion = TipoOperacion> = {
  [T in Tipo]: { readonly tipo: T; readonly payload: PayloadsCola[T] }
}[Tipo]

interface Ids {
  /** Ids of records that exist only once the operation has arrived. */
  readonly crea: readonly string[]
  /** Ids of orders whose amount the operation changes. */
  readonly toca: readonly string[]
  readonly usa: readonly string[]
}

function idsDe(op: OperacionNueva): Ids {
  switch (op.tipo) {
    case 'abrir_caja':
      return { crea: [op.payload.session_id], toca: [], usa: [] }
    case 'crear_pedido': {
      const { order_id, items } = op.payload
      return { crea: [order_id, ...items.map(({ id }) => id)], toca: [order_id], usa: [] }
    }
    case 'agregar_ronda': {
      const { order_id, items } = op.payload
      return { crea: items.map(({ id }) => id), toca: [order_id], usa: [order_id] }
    }
    case 'cancelar_item': {
      const { item_id, order_id } = op.payload
      return { crea: [], toca: [order_id], usa: [item_id, order_id] }
    }
    case 'cobrar':
      return { crea: [], toca: [], usa: [...op.payload.order_ids, op.payload.session_id] }
    case 'retiro':
      return { crea: [], toca: [], usa: [op.payload.session_id] }
    default:
      // The type is unknown: another version of the client has left the operation in the store.
      return { crea: [], toca: [], usa: [] }
  }
}

/**
 * The `op_id`s that the new operation has to wait for. A charge waits for whatever changes what is owed, and a void for those of the
 * same line: out of turn, the backend would take the later one for a colleague's, and the earlier one for done. It also waits for
 * those of the same order: a promotion goes off line by line, and one mistyped PIN would count once for each. Nothing waits for a
 * void that has been refused: the accounts show its dish again, and whoever discards it would discard the guests' payment.
 */
export function dependenciasDe(ops: readonly OperacionCola[], nueva: OperacionNueva): string[] {
  const usa = new Set(idsDe(nueva).usa)
  return ops
    .filter((op) => {
      if (op.estado === 'hecho' || (op.estado === 'rechazado' && op.tipo === 'cancelar_item')) return false
      const { crea, toca } = idsDe(op)
      if (anulanLoMismo(op, nueva)) return true
      return [...crea, ...(nueva.tipo === 'cobrar' ? toca : [])].some((id) => usa.has(id))
    })
    .map(({ op_id }) => op_id)
}

const anulanLoMismo = (op: OperacionNueva, nueva: OperacionNueva): boolean =>
  op.tipo === 'cancelar_item' &&
  nueva.tipo === 'cancelar_item' &&
  (op.payload.item_id === nueva.payload.item_id || op.payload.order_id === nueva.payload.order_id)

export function porId(ops: readonly OperacionCola[]): ReadonlyMap<string, OperacionCola> {
  return new Map(ops.map((op) => [op.op_id, op]))
}

/**
 * Whether something that the operation waits for, directly or not, was refused. What left the queue holds nothing back.
 */
export function estaBloqueada(
  op: OperacionCola,
  operaciones: ReadonlyMap<string, OperacionCola>,
  vistas = new Set<string>(),
): boolean {
  return op.depende_de.some((id) => {
    const anterior = operaciones.get(id)
    if (!anterior || vistas.has(id)) return false
    vistas.add(id)
    return anterior.estado === 'rechazado' || estaBloqueada(anterior, operaciones, vistas)
  })
}

/** The operation and everything that waits for it, in the order of capture. */
export function cadenaDependientes(ops: readonly OperacionCola[], opId: string): Set<string> {
  const cadena = new Set([opId])
  let antes: number
  do {
    antes = cadena.size
    for (const op of ops) {
      if (op.estado !== 'hecho' && op.depende_de.some((id) => cadena.has(id))) cadena.add(op.op_id)
    }
  } while (cadena.size > antes)
  return cadena
}
