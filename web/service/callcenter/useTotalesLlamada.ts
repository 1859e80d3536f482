import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { SucursalDeReparto } from '@/service/callcenter/destinoDeLlamada.ts'
import { subtotalLlamada } from '@/service/callcenter/LineaLlamada.ts'
import type { Llamada } from '@/service/callcenter/Llamada.ts'
import { type Cotizacion, useCotizacion } from '@/site/pedidos/useCotizacion.ts'

export interface TotalesLlamada {
  readonly subtotal: number
  readonly descuento: { readonly motivo: string; readonly monto: number } | null
  /** The delivery fee; null for an order that is picked up. */
  readonly envio: number | null
  readonly total: number
  readonly faltaParaMinimo: number
  /** The backend still prices the last change. */
  readonly calculando: boolean
  /** Asks for the prices of this moment. */
  readonly recotizar: () => Promise<Partial<Cotizacion> | undefined>
}

/** What the customer will pay: as the backend says, or else by the prices on the screen. */
export function useTotalesLlamada(
  { lineas, tipo }: Pick<Llamada, 'lineas' | 'tipo'>,
  sucursal: SucursalDeReparto | null,
): TotalesLlamada {
  const aDomicilio = tipo === 'delivery'
  const envio = sucursal?.envio ?? 0
  const { data, isPlaceholderData, refetch } = useCotizacion(
    lineas.map(({ product_id, quantity, protein_id }) => ({ id: product_id, quantity, protein_id })),
    tipo,
    sucursal?.id ?? null,
  )
  const cotizado = data?.ok && lineas.length > 0 ? data : {}
  const subtotal = subtotalLlamada(lineas)
  const descuento = cotizado.descuento ?? 0
  return {
    subtotal: cotizado.subtotal ?? subtotal,
    descuento: descuento > 0 ? { motivo: cotizado.motivo_descuento ?? 'Descuento', monto: descuento } : null,
    envio: aDomicilio ? (cotizado.envio ?? envio) : null,
    total: cotizado.total_a_pagar ?? redondearCentavos(subtotal + (aDomicilio ? envio : 0)),
    faltaParaMinimo: cotizado.falta_para_minimo ?? 0,
    calculando: isPlaceholderData,
    recotizar: async () => (await refetch()).data,
  }
}
