import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'

interface LineaCotizable {
  readonly id: string
  readonly quantity: number
  readonly protein_id?: string | null
}

/** What an order would cost. Without `ok` the backend could not price it, and says why. */
export interface Cotizacion {
  readonly ok: boolean
  readonly error?: string
  readonly subtotal: number
  readonly descuento: number
  readonly motivo_descuento: string | null
  readonly envio: number
  readonly total_a_pagar: number
  readonly falta_para_minimo: number
}

const FRESCA_MS = 30_000

/** Has the backend price these lines, as it will price the order. Until the new answer is there, the last one stays. */
export function useCotizacion(
  lineas: readonly LineaCotizable[],
  tipo: 'pickup' | 'delivery',
  sucursal: string | null,
) {
  const empresa = idEmpresaActual()
  const items = lineas.map(({ id, quantity, protein_id }) => ({
    product_id: id,
    quantity,
    protein_id: protein_id ?? null,
  }))
  return useQuery({
    queryKey: ['cotizacion', empresa, tipo, sucursal ?? '', items],
    queryFn: () =>
      llamarApiPublica<Cotizacion>('cotizar', {
        method: 'POST',
        body: { company: empresa, branch: sucursal, order_type: tipo, items, lat: null, lng: null },
      }),
    enabled: items.length > 0,
    staleTime: FRESCA_MS,
    retry: 1,
    placeholderData: keepPreviousData,
  })
}
