import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteSinCopia } from '@/core/conexion/limiteDeEspera.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'

type Renglon = Omit<Cliente, 'stats'> & {
  readonly pedidos: number
  readonly gastado: number
  readonly ultimo: string | null
}

async function leer(argumentos: { p_clientes?: string[]; p_busca?: string }): Promise<readonly Cliente[]> {
  const { data } = await clienteBackend
    .rpc('libro_de_clientes', argumentos)
    .abortSignal(limiteSinCopia())
    .throwOnError()
  return (data as unknown as readonly Renglon[]).map(({ pedidos, gastado, ultimo, ...cliente }) => ({
    ...cliente,
    stats: { totalOrders: pedidos, totalSpent: Number(gastado), lastOrderDate: ultimo },
  }))
}

/**
 * The whole book, by name. In one answer: in pages, with years of orders beside them, a large one took longer than a caller
 * stays on the line.
 */
export const leerLibro = () => leer({})

export const leerClientes = (ids: readonly string[]) => leer({ p_clientes: [...ids] })

/** The first customers with this in their name or number, for whoever cannot wait for a large book. */
export const hallarClientes = (busqueda: string) => leer({ p_busca: busqueda })
