import type { Fila } from '@/core/backend/Fila.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { montoACobrar } from '@/payments/montoACobrar.ts'
import { type EstadoPorEnviar, rangoDeEntrega } from '@/service/reparto/EstadoPorEnviar.ts'

type PedidoDeEntrega = Pick<
  Fila<'orders'>,
  | 'id'
  | 'customer_name'
  | 'customer_phone'
  | 'customer_address'
  | 'delivery_lat'
  | 'delivery_lng'
  | 'total'
  | 'discount_amount'
  | 'paid_online'
  | 'status'
  | 'payment_method'
  | 'notes'
  | 'order_number'
> & {
  readonly order_items: readonly Pick<Fila<'order_items'>, 'id' | 'product_name' | 'quantity' | 'notes'>[]
  /** What the till has taken; missing in copies of earlier versions. */
  readonly order_payments?: readonly Pick<Fila<'order_payments'>, 'metodo' | 'monto'>[]
}

/** An order that this driver has to bring to somebody. */
export interface Entrega extends Pick<Fila<'delivery_assignments'>, 'id' | 'status' | 'started_at'> {
  readonly branch_id: string
  readonly order: PedidoDeEntrega
}

export interface EntregaMostrada extends Entrega {
  /** The backend has not heard of the last press yet. */
  readonly pendienteEnvio: boolean
}

/** What stands on the bag, and in which of his branches it waits. */
export const numeroYSucursal = (numero: string | null, sucursal: string | null): string | undefined =>
  [numero && `#${numero}`, sucursal].filter(Boolean).join(' · ') || undefined

interface CobroEnPuerta {
  readonly pagado: boolean
  /** What there is to ask for; of a paid order, what it cost. */
  readonly monto: number
  /** The till has booked this money already: as the driver left, or because somebody paid there. */
  readonly enCaja: boolean
}

/**
 * What the driver has to ask for at the door. Cards, transfers and apps have reached the restaurant once they are booked.
 * Cash may have been booked as he left, and be still at the door.
 */
export function cobroEnPuerta(
  pedido: Pick<
    PedidoDeEntrega,
    'total' | 'discount_amount' | 'paid_online' | 'status' | 'payment_method' | 'order_payments'
  >,
): CobroEnPuerta {
  const { pagado, monto } = montoACobrar(pedido)
  if (pagado || pedido.status !== 'pagado') return { pagado, monto, enCaja: false }
  const porPedir = Math.min(monto, enEfectivo(pedido, monto))
  return porPedir > 0
    ? { pagado: false, monto: porPedir, enCaja: true }
    : { pagado: true, monto, enCaja: false }
}

function enEfectivo(
  { payment_method, order_payments }: Pick<PedidoDeEntrega, 'payment_method' | 'order_payments'>,
  todo: number,
): number {
  if (payment_method === 'efectivo') return todo
  if (payment_method !== 'mixto') return 0
  if (!order_payments) return todo
  return redondearCentavos(
    order_payments.reduce((suma, { metodo, monto }) => suma + (metodo === 'efectivo' ? Number(monto) : 0), 0),
  )
}

/** After so long he has arrived and forgot to say so: nobody needs to see any more where he is. */
const LO_MAS_QUE_TARDA_MS = 3 * 60 * 60_000

export function sigueEnCamino(started_at: string | null, ahora: number): boolean {
  return started_at === null || ahora - Date.parse(started_at) < LO_MAS_QUE_TARDA_MS
}

/** The deliveries as the driver has left them: what was pressed without signal counts already. */
export function unirPendientes(
  entregas: readonly Entrega[],
  pendientes: readonly EstadoPorEnviar[],
): readonly EntregaMostrada[] {
  return entregas.flatMap((entrega): EntregaMostrada[] => {
    const pendiente = pendientes.find(({ id }) => id === entrega.id)
    if (!pendiente) return [{ ...entrega, pendienteEnvio: false }]
    if (pendiente.status === 'delivered') return []
    const adelantada = rangoDeEntrega(entrega.status) >= rangoDeEntrega(pendiente.status)
    return [{ ...entrega, status: adelantada ? entrega.status : pendiente.status, pendienteEnvio: true }]
  })
}

/** The deliveries once the backend has heard of these presses, for as long as it has not been asked again. */
export function conRecibidos(
  entregas: readonly Entrega[],
  recibidos: readonly EstadoPorEnviar[],
): readonly Entrega[] {
  return unirPendientes(entregas, recibidos).map(({ pendienteEnvio, ...entrega }) => entrega)
}
