import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { ESTADOS_ABIERTOS } from '@/pos/cuentas/estadosAbiertos.ts'
import { leerMesasLibres } from '@/pos/mesas/leerMesasLibres.ts'

interface Transferencia {
  readonly branchId: string
  readonly desde: string
  readonly hasta: string
  /** The account's orders, as the person saw it. */
  readonly pedidos: readonly string[]
}

/** The account that the person saw is no longer at its table: whoever sits there now does not move. */
export class OtraCuenta extends Error {}

/** Nobody knows whether the account has moved. */
export class TransferenciaSinRespuesta extends Error {}

/**
 * Moves an account to a free table, at once or not at all, with what it has ordered since it was seen. The states of both
 * tables follow.
 */
export async function transferirMesa({ branchId, desde, hasta, pedidos }: Transferencia): Promise<void> {
  // Guests may have sat down since the table was chosen, and two accounts at one table cannot be parted again.
  const libres = await leerMesasLibres(branchId)
  if (!libres.some(({ id }) => id === hasta)) {
    // Its own, when an earlier try went through and nobody heard of it.
    if ((await mesaDe(pedidos[0] ?? '')) === hasta) return
    throw new Error('La mesa destino ya tiene cuenta')
  }
  const { data: abiertos } = await clienteBackend
    .from('orders')
    .select('id')
    .eq('table_id', desde)
    .in('status', ESTADOS_ABIERTOS)
    .abortSignal(limiteDeEspera())
    .throwOnError()
  const ids = abiertos.map(({ id }) => id)
  const [pedidoId = ''] = pedidos.filter((id) => ids.includes(id))
  if (!pedidoId) throw new OtraCuenta()
  const { data, error, status } = await clienteBackend
    .from('orders')
    .update({ table_id: hasta })
    .in('id', ids)
    .eq('table_id', desde)
    .in('status', ESTADOS_ABIERTOS)
    .select('id')
    .abortSignal(limiteDeEspera())
  if (error) {
    if (esErrorTransitorio(error, status) && (await mesaDe(pedidoId)) === hasta) return
    throw error
  }
  // Moved already, by the same request that the browser has sent again; or charged at another till this very moment.
  if (data.length === 0 && (await mesaDe(pedidoId)) !== hasta) throw new OtraCuenta()
}

async function mesaDe(pedidoId: string): Promise<string | null> {
  const { data, error } = await clienteBackend
    .from('orders')
    .select('table_id')
    .eq('id', pedidoId)
    .abortSignal(limiteDeEspera())
    .single()
  if (error) throw new TransferenciaSinRespuesta(error.message)
  return data.table_id
}
