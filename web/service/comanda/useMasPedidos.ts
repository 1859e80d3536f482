import { useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { productosPorPiezas } from '@/pos/catalogo/productosPorPiezas.ts'

const PERIODO_MS = 30 * 86_400_000
const RENGLONES = 5_000
const NINGUNO: readonly string[] = []

/** The ids of what guests ordered in the last 30 days, the most ordered first. */
export function useMasPedidos(): readonly string[] {
  const { data } = useQuery({
    queryKey: ['comanda-mas-pedidos'],
    queryFn: async () => {
      const { data: renglones } = await clienteBackend
        .from('order_items')
        .select('product_id, quantity')
        .gte('created_at', new Date(Date.now() - PERIODO_MS).toISOString())
        .not('product_id', 'is', null)
        // A busy house sells more than `RENGLONES` lines in that time: without an order these would be the oldest.
        .order('created_at', { ascending: false })
        .limit(RENGLONES)
        .throwOnError()
      return productosPorPiezas(renglones)
    },
    // What people like does not change between two tables, and the list is long.
    staleTime: 60 * 60_000,
    gcTime: Number.POSITIVE_INFINITY,
  })
  return data ?? NINGUNO
}
