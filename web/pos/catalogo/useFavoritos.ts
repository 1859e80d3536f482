import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { productosPorPiezas, type RenglonContado } from '@/pos/catalogo/productosPorPiezas.ts'

const DIAS = 14
const RENGLONES = 5_000
const MAXIMO = 8
const NINGUNO: readonly string[] = []

interface Vendido extends RenglonContado {
  readonly unit_price: number | null
}

/**
 * The products that the branch sold most in the last two weeks; null until the backend has answered or failed. The device
 * remembers them: coming late, or not at all without network, they would move the whole menu from under somebody's finger.
 */
export function useFavoritos(branchId: string | null): readonly string[] | null {
  const clave = claveAlmacenamiento(`favoritos-${branchId}`)
  const recordados = useMemo(() => leerRecordados(clave), [clave])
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
      const favoritos = masVendidos(vendidos)
      recordar(clave, JSON.stringify(favoritos))
      return favoritos
    },
  })
  return data ?? recordados ?? (failureCount > 0 ? NINGUNO : null)
}

function leerRecordados(clave: string): readonly string[] | null {
  const ids = recordadoJson(clave)
  return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : null
}

/** Free lines of promotions and courtesies say nothing about what people want. */
function masVendidos(vendidos: readonly Vendido[]): string[] {
  return productosPorPiezas(vendidos.filter(({ unit_price }) => Number(unit_price) > 0)).slice(0, MAXIMO)
}
