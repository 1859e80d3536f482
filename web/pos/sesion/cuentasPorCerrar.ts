import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { leerColasDeOtros } from '@/pos/cola/deOtros.ts'
import type { CobroEnCola, OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { ESTADOS_ABIERTOS } from '@/pos/cuentas/estadosAbiertos.ts'
import { leerPedidosAbiertos } from '@/pos/cuentas/leerPedidosAbiertos.ts'
import { pagadosPorCompleto } from '@/pos/cuentas/pagadosPorCompleto.ts'

/** What still has to be charged before a session can be closed. */
export interface CuentasPorCerrar {
  /** Orders, whoever opened them. */
  readonly pedidos: number
  readonly mesas: number
  /** Orders that belong to no table. */
  readonly paraLlevar: number
  /** Nobody owes anything: all of it was paid online, and has only to be closed. */
  readonly todoPagado: boolean
}

export const NADA_POR_CERRAR: CuentasPorCerrar = {
  pedidos: 0,
  mesas: 0,
  paraLlevar: 0,
  todoPagado: false,
}

/**
 * What others have charged without network, on this device or on one of which the managers know, does not count: its money
 * is in their drawer, and only they can send it. They may have gone home. What was added to the account since is paid by
 * nobody yet, and then it counts.
 */
export async function leerCuentasPorCerrar(
  branchId: string | null,
  userId: string,
): Promise<CuentasPorCerrar> {
  const consulta = clienteBackend
    .from('orders')
    .select('id, table_id, is_takeaway, paid_online')
    // Found by the open states: "not charged and not cancelled" would look through all the sales of years.
    .in('status', ESTADOS_ABIERTOS)
    .abortSignal(limiteDeEspera())
  const [{ data }, colas] = await Promise.all([
    (branchId ? consulta.eq('branch_id', branchId) : consulta).throwOnError(),
    branchId ? leerColasDeOtros({ userId, branchId }).catch(() => []) : [],
  ])
  const ops = [...colas.flat(), ...(await leerCobrosAnotados(data.map(({ id }) => id)))]
  const cobrados = new Set(ops.flatMap((op) => (op.tipo === 'cobrar' ? op.payload.order_ids : [])))
  const porRevisar = new Set(data.flatMap(({ id }) => (cobrados.has(id) ? id : [])))
  const pagados = branchId && porRevisar.size > 0 ? await leerPagados(branchId, porRevisar, ops) : new Set()
  const pedidos = data.filter(({ id }) => !pagados.has(id))
  const enMesa = pedidos.filter(({ table_id, is_takeaway }) => table_id && !is_takeaway)
  return {
    pedidos: pedidos.length,
    mesas: new Set(enMesa.map(({ table_id }) => table_id)).size,
    paraLlevar: pedidos.length - enMesa.length,
    todoPagado: pedidos.length > 0 && pedidos.every(({ paid_online }) => paid_online),
  }
}

async function leerCobrosAnotados(p_pedidos: readonly string[]): Promise<readonly OperacionCola[]> {
  if (p_pedidos.length === 0) return []
  const { data } = await rpcSeguro('cobros_sin_registrar', { p_pedidos: [...p_pedidos] })
  const cobros = (data ?? []) as readonly { readonly ajeno: CobroEnCola | null }[]
  return cobros.flatMap(({ ajeno }) => (ajeno ? ({ tipo: 'cobrar', payload: ajeno } as OperacionCola) : []))
}

async function leerPagados(
  branchId: string,
  ids: ReadonlySet<string>,
  ops: readonly OperacionCola[],
): Promise<ReadonlySet<string>> {
  const leidos = await leerPedidosAbiertos(branchId, ids)
  if (!leidos) throw new Error('No se pudo leer lo que se pidió en las cuentas ya cobradas')
  return pagadosPorCompleto(leidos.pedidos, ops)
}

export function decirCuentas(
  { mesas, paraLlevar }: Pick<CuentasPorCerrar, 'mesas' | 'paraLlevar'>,
  enMesa = 'mesa(s)',
  sinMesa = 'para llevar',
): string {
  return [mesas > 0 && `${mesas} ${enMesa}`, paraLlevar > 0 && `${paraLlevar} ${sinMesa}`]
    .filter(Boolean)
    .join(' y ')
}
