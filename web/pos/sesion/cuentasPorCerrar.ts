import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { leerCobrosDeOtros } from '@/pos/cola/deOtros.ts'
import { ESTADOS_ABIERTOS } from '@/pos/cuentas/estadosAbiertos.ts'

/** What still has to be charged before a session can be closed. */
export interface CuentasPorCerrar {
  /** Orders, whoever opened them. */
  readonly pedidos: number
  readonly mesas: number
  /** Orders that belong to no table. */
  readonly paraLlevar: number
}

export const NADA_POR_CERRAR: CuentasPorCerrar = { pedidos: 0, mesas: 0, paraLlevar: 0 }

/**
 * What others have charged on this device does not count: its money is in their drawer, and only they can send it. They
 * may have gone home.
 */
export async function leerCuentasPorCerrar(
  branchId: string | null,
  userId: string,
): Promise<CuentasPorCerrar> {
  const consulta = clienteBackend
    .from('orders')
    .select('id, table_id, is_takeaway')
    // Found by the open states: "not charged and not cancelled" would look through all the sales of years.
    .in('status', ESTADOS_ABIERTOS)
    .abortSignal(limiteDeEspera())
  const [{ data }, cobros] = await Promise.all([
    (branchId ? consulta.eq('branch_id', branchId) : consulta).throwOnError(),
    branchId ? leerCobrosDeOtros({ userId, branchId }).catch(() => []) : [],
  ])
  const cobrados = new Set(cobros.flatMap(({ payload }) => payload.order_ids))
  const pedidos = data.filter(({ id }) => !cobrados.has(id))
  const enMesa = pedidos.filter(({ table_id, is_takeaway }) => table_id && !is_takeaway)
  return {
    pedidos: pedidos.length,
    mesas: new Set(enMesa.map(({ table_id }) => table_id)).size,
    paraLlevar: pedidos.length - enMesa.length,
  }
}

export function decirCuentas(
  { mesas, paraLlevar }: CuentasPorCerrar,
  enMesa = 'mesa(s)',
  sinMesa = 'para llevar',
): string {
  return [mesas > 0 && `${mesas} ${enMesa}`, paraLlevar > 0 && `${paraLlevar} ${sinMesa}`]
    .filter(Boolean)
    .join(' y ')
}
