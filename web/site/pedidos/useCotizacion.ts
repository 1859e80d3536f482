import { useQuery } from '@tanstack/react-query'
import { tokenDeSesion } from '@/core/backend/tokenDeSesion.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'

interface LineaCotizable {
  readonly id: string
  readonly quantity: number
  readonly protein_id?: string | null
  /** What the buyer of a tray or combo has chosen. */
  readonly armado?: readonly { readonly product_id: string; readonly protein_id?: string }[] | null
}

interface Cliente {
  /** The code as typed. */
  readonly cupon?: string | null
  /** The id of the account that has signed in: some coupons are for customers only. */
  readonly usuario?: string | null
  /** Where the order is to be brought. */
  readonly punto?: Punto | null
}

/** What an order would cost. Without `ok` the backend could not price it, and says why. */
export interface Cotizacion {
  readonly ok: boolean
  readonly error?: string
  /** Which line it is about. */
  readonly renglon?: number
  /** The branch that will make the order: where it is to be brought decides. */
  readonly branch_id: string | null
  readonly subtotal: number
  readonly descuento: number
  readonly motivo_descuento: string | null
  /** Of a coupon. */
  readonly porcentaje?: number | null
  readonly envio: number
  readonly total_a_pagar: number
  readonly falta_para_minimo: number
  /** What one piece of each line costs today. */
  readonly precios?: readonly number[]
  /** Minutes until it is ready, or there. */
  readonly tiempo_min?: number | null
  readonly cupon?: {
    readonly aplicado: boolean
    readonly mensaje: string
    /** It was given for making the account. */
    readonly bienvenida?: boolean
  }
}

const FRESCA_MS = 30_000

/**
 * Has the backend price these lines, as it will price the order. Until the new answer is there, the last one stays, unless it
 * was for another way to get the order or for another branch: a delivery would have the price of what is picked up.
 */
export function useCotizacion(
  lineas: readonly LineaCotizable[],
  tipo: 'pickup' | 'delivery',
  sucursal: string | null,
  { cupon = null, usuario = null, punto = null }: Cliente = {},
) {
  const empresa = idEmpresaActual()
  const items = lineas.map(({ id, quantity, protein_id, armado }) => ({
    product_id: id,
    quantity,
    protein_id: protein_id ?? null,
    armado: armado ?? null,
  }))
  // Rounded to a metre: a pin that trembles asks for no new price.
  const lugar = punto ? `${punto.lat.toFixed(5)},${punto.lng.toFixed(5)}` : ''
  const consulta = useQuery({
    queryKey: ['cotizacion', empresa, tipo, sucursal ?? '', items, cupon ?? '', usuario ?? '', lugar],
    queryFn: async () => {
      const tokenDeCliente = cupon && usuario ? await tokenDeSesion() : null
      const destino = tipo === 'delivery' ? punto : null
      return llamarApiPublica<Cotizacion>('cotizar', {
        method: 'POST',
        body: {
          company: empresa,
          branch: sucursal,
          order_type: tipo,
          items,
          cupon,
          lat: destino?.lat ?? null,
          lng: destino?.lng ?? null,
        },
        tokenDeCliente,
        siFalla: 'No se pudo calcular el total',
      })
    },
    enabled: items.length > 0,
    staleTime: FRESCA_MS,
    retry: 1,
    placeholderData: (anterior, { queryKey } = {} as never) =>
      queryKey?.[2] === tipo && (queryKey[3] === (sucursal ?? '') || anterior?.branch_id === sucursal)
        ? anterior
        : undefined,
  })
  const { error, refetch } = consulta
  useReintento(error !== null && esErrorTransitorio(error), () => refetch({ cancelRefetch: false }))
  return consulta
}
