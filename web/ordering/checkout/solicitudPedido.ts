import type { LugarDeEntrega } from '@/ordering/entrega/useDireccionDeEntrega.ts'
import { type CartLine, comoPlatilloPedido, type PlatilloPedido } from '@/site/carrito/Carrito.ts'

/** An order as the backend takes it. It carries no prices: those are the backend's. */
export interface SolicitudPedido {
  readonly branch: string
  readonly order_type: 'pickup' | 'delivery'
  readonly address: string | null
  readonly lat: number | null
  readonly lng: number | null
  /** The place tells who delivers, and is not to lead the driver. */
  readonly lugar_aproximado?: true
  readonly notes: string | null
  /** Somebody of the restaurant tries its site. */
  readonly prueba: boolean
  readonly items: readonly PlatilloPedido[]
  readonly cupon: string | null
  readonly usar_saldo: boolean
  /** What the button said: nobody pays more without having been asked. */
  readonly total_mostrado?: number
  readonly guest?: { readonly name: string; readonly phone: string }
  readonly payment_method?: string | null
}

interface Pedido {
  readonly tipo: 'pickup' | 'delivery'
  readonly sucursal: string | null
  readonly direccion: string
  readonly referencias: string
  readonly punto: LugarDeEntrega | null
  readonly notas: string
  readonly lineas: readonly CartLine[]
  readonly prueba: boolean
  readonly cupon: string | null
  readonly usarSaldo: boolean
}

export function solicitudPedido(pedido: Pedido): SolicitudPedido {
  const entrega = pedido.tipo === 'delivery' ? pedido : null
  return {
    branch: pedido.sucursal ?? '',
    order_type: pedido.tipo,
    address: entrega && [entrega.direccion, entrega.referencias].filter(Boolean).join(' · Ref: '),
    lat: entrega?.punto?.lat ?? null,
    lng: entrega?.punto?.lng ?? null,
    ...(entrega?.punto?.aproximado && { lugar_aproximado: true }),
    notes: pedido.notas.trim() || null,
    prueba: pedido.prueba,
    items: pedido.lineas.map(comoPlatilloPedido),
    cupon: pedido.cupon || null,
    usar_saldo: pedido.usarSaldo,
  }
}
