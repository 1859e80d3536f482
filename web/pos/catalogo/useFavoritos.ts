import { useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { productosPorPiezas, type RenglonContado } from '@/pos/catalogo/productosPorPiezas.ts'

const DIAS = 14
const RENGLONES = 5_000
const MAXIMO = 8
const NINGUNO: readonly string[] = []

interface Vendido extends RenglonContado {
  readonly unit_price: number | null
}

/** The products that the branch sold most in the last two weeks; null until the backend has answered or failed. */
export function useFavoritos(branchId: string | null): readonly string[] | null {
  const { data, failureCount } = useQuery({
    queryKey: ['caja-favoritos', branchId],
    enabled: branchId !== null,
    staleTime: 60 * 60_000,
    queryFn: async () => {
      const desde = new Date(Date.now() - DIAS * 86_400_000).toISOString()
      const { data: vendidos } = await clienteBackend
        .from('order_items')
        .select('product_id, quantity, unit_price')
        .eq('branch_id', branchId ?? '')
        .gte('created_at', desde)
        // A busy branch sells more than this in two weeks: what counts are the last ones.
        .order('created_at', { ascending: false })
        .limit(RENGLONES)
        .throwOnError()
      return masVendidos(vendidos)
    },
  })
  return data ?? (failureCount > 0 ? NINGUNO : null)
}

/** Free lines of promotions and courtesies say nothing about what people want. */
export function masVendidos(vendidos: readonly Vendido[]): string[] {
  return productosPorPiezas(vendidos.filter(({ unit_price }) => Number(unit_price) > 0)).slice(0, MAXIMO)
}
