import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'

type Renglon = Omit<Cliente, 'stats'> & {
  readonly pedidos: number
  readonly gastado: number
  readonly ultimo: string | null
}

/**
 * These customers, or the whole book, by name. In one answer: in pages, with years of orders beside them, a large book
 * took longer than a caller stays on the line.
 */
export async function leerClientes(ids: readonly string[] | null = null): Promise<readonly Cliente[]> {
  const { data } = await clienteBackend
    .rpc('libro_de_clientes', { p_clientes: ids && [...ids] })
    .abortSignal(limiteDeEspera(false))
    .throwOnError()
  return (data as unknown as readonly Renglon[]).map(({ pedidos, gastado, ultimo, ...cliente }) => ({
    ...cliente,
    stats: { totalOrders: pedidos, totalSpent: Number(gastado), lastOrderDate: ultimo },
  }))
}
