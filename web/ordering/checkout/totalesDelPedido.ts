import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { redondearParte } from '@/core/dinero/redondearParte.ts'
import type { Cotizacion } from '@/site/pedidos/useCotizacion.ts'

/** What the loyalty club says of the signed-in customer. */
export interface ClubDelCliente {
  /** False while the restaurant's club is switched off. */
  readonly activo: boolean
  readonly miembro: boolean
  readonly puede_usar: boolean
  readonly saldo: number
  readonly pct_hoy: number | null
  readonly pct_base: number | null
}

interface Pedido {
  /** What the cart comes to by the prices on the screen. */
  readonly subtotal: number
  readonly tipo: 'pickup' | 'delivery'
  /** What the chosen branch charges for bringing an order. */
  readonly envio: number | null
  /** Null while the backend has not priced the cart, or could not. */
  readonly cotizacion: Cotizacion | null
  /** What the club says of the customer; null for guests. */
  readonly club: ClubDelCliente | null
  readonly usarSaldo: boolean
}

interface TotalesDelPedido {
  readonly subtotal: number
  readonly descuento: number
  readonly envio: number
  readonly saldoUsable: boolean
  readonly saldoAplicado: number
  readonly total: number
  /** What the club gives back for this order. */
  readonly ganancia: number
}

/** What the customer will pay: as the backend says, or else by the prices on the screen. */
export function totalesDelPedido(pedido: Pedido): TotalesDelPedido {
  const { cotizacion, club } = pedido
  const envioLocal = pedido.tipo === 'delivery' ? (pedido.envio ?? 0) : 0
  const envio = cotizacion?.envio ?? envioLocal
  const debido = cotizacion?.total_a_pagar ?? pedido.subtotal + envioLocal
  const descuento = cotizacion?.descuento ?? 0
  const saldoUsable = Boolean(club?.activo && club.miembro && club.puede_usar)
  // Loyalty balance pays dishes and not their delivery.
  const saldoAplicado =
    club && saldoUsable && pedido.usarSaldo
      ? redondearCentavos(Math.max(0, Math.min(club.saldo, debido - envio)))
      : 0
  const premiado = club?.activo && descuento === 0 ? Math.max(0, debido - envio - saldoAplicado) : 0
  return {
    subtotal: cotizacion?.subtotal ?? pedido.subtotal,
    descuento,
    envio,
    saldoUsable,
    saldoAplicado,
    total: redondearCentavos(debido - saldoAplicado),
    ganancia: redondearParte((premiado * (club?.pct_hoy ?? club?.pct_base ?? 0)) / 100),
  }
}

/** What a guest saves who makes an account now: the welcome coupon counts as far as it takes off more than a promotion. */
export function ahorroAlRegistrarse(
  { subtotal, descuento }: Pick<TotalesDelPedido, 'subtotal' | 'descuento'>,
  porcentaje: number,
): number {
  const cupon = redondearParte((subtotal * porcentaje) / 100)
  return redondearCentavos(Math.max(0, cupon - descuento))
}
