import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Json } from '@/core/backend/esquema.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { CLIENTES_POR_PAGINA } from '@/ordering/clientes/vistaDelLibro.ts'

type Renglon = Omit<Cliente, 'stats' | 'addresses'> & {
  readonly addresses: Json
  readonly pedidos: number
  readonly gastado: number
  readonly ultimo: string | null
}

async function leer(argumentos: { p_clientes?: string[]; p_busca?: string }): Promise<readonly Cliente[]> {
  const { data } = await clienteBackend.rpc('libro_de_clientes', argumentos).throwOnError()
  return (data as readonly Renglon[]).map(({ pedidos, gastado, ultimo, addresses, ...cliente }) => ({
    ...cliente,
    addresses: addresses as unknown as Cliente['addresses'],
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

/** The first page of the book as it opens: a large one takes a second or two. */
export async function leerRecientes(): Promise<readonly Cliente[]> {
  const { data } = await clienteBackend
    .from('customers')
    .select('id')
    .order('created_at', { ascending: false })
    .order('id')
    .limit(CLIENTES_POR_PAGINA)
    .throwOnError()
  return leerClientes(data.map(({ id }) => id))
}
