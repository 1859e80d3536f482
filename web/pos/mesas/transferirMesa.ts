import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { ESTADOS_ABIERTOS } from '@/pos/cuentas/estadosAbiertos.ts'
import { leerMesasLibres } from '@/pos/mesas/leerMesasLibres.ts'

interface Transferencia {
  readonly branchId: string
  readonly desde: string
  readonly hasta: string
  /** One of the account's orders: where it is tells whether the account has moved. */
  readonly pedidoId: string
}

/** Nobody knows whether the account has moved. */
export class TransferenciaSinRespuesta extends Error {}

/** Moves all open orders of a table to a free one, at once or not at all. The states of both tables follow. */
export async function transferirMesa({ branchId, desde, hasta, pedidoId }: Transferencia): Promise<void> {
  // Guests may have sat down since the table was chosen, and two accounts at one table cannot be parted again.
  const libres = await leerMesasLibres(branchId)
  if (!libres.some(({ id }) => id === hasta)) throw new Error('La mesa destino ya tiene cuenta')
  const { data, error, status } = await clienteBackend
    .from('orders')
    .update({ table_id: hasta })
    .eq('table_id', desde)
    .in('status', ESTADOS_ABIERTOS)
    .select('id')
    .abortSignal(limiteDeEspera())
  if (error) {
    if (esErrorTransitorio(error, status) && (await mesaDe(pedidoId)) === hasta) return
    throw error
  }
  // The account was charged at another till a moment ago, so there is nothing to move.
  if (data.length === 0) throw new Error('La mesa ya no tiene cuenta')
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
