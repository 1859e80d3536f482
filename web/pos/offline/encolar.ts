/*
 * Builds the payloads of charges, opened cash sessions, withdrawals and cancelled items, and hands
 * each to the queue under its type. PINs pass through `protegerPin` before they enter a payload,
 * so the queue is never given the one typed in. Payloads use the snake_case names, and the times
 * are taken when the operation is queued, not when it is sent. Where a first attempt was made on
 * line, its id travels in the origin or in the payload itself.
 */
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { protegerPin } from '@/core/local/pinProtegido.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { LineaPago } from '@/payments/MetodoPago.ts'
import type { TipoDescuento } from '@/pos/cobro/DescuentoAplicado.ts'
import type { OrigenOperacion } from '@/pos/cola/ColaOperaciones.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import type { ClienteDeCobro, CobroEnCola, OperacionCola, RetiroEnCola } from '@/pos/cola/OperacionCola.ts'

// What the till does without network. An id that a first attempt on line already carried goes along: the backend may
// have carried that attempt out, and only its answer was lost.

/** The queue that takes the operations. */
export type Encolador = Pick<GestorSincronizacion, 'encolar'> & {
  readonly cola: Pick<GestorSincronizacion['cola'], 'encolar' | 'soltar'>
}

export interface DatosCobro {
  readonly orderIds: readonly string[]
  readonly pagos: readonly LineaPago[]
  /** An amount, never a percentage. */
  readonly descuento: number
  /**
   * Null together with a positive discount is queued as 'fixed', which fits because the discount
   * is an amount.
   */
  readonly descuentoTipo: TipoDescuento | null
  readonly descuentoMotivo: string | null
  readonly propina: number
  readonly sessionId: string
  readonly clave: string
  readonly monto: number
  readonly etiqueta: string
  readonly pinDescuento?: string | null
  readonly branchId: string | null
  readonly cliente?: ClienteDeCobro | null
}

/**
 * Works on copies of the payments, each marked as offline, and leaves the caller's list alone. The
 * discount's type depends on its amount: 15 without a type becomes 'fixed', while 0 gives null
 * even if a type was chosen.
 */
export async function cobroEnCola(datos: DatosCobro): Promise<CobroEnCola> {
  const { descuento, pinDescuento, cliente } = datos
  // `branch_id` is present only next to a PIN or a customer. A PIN without a positive discount is
  // dropped, so a reader of the payload cannot count on either key.
  return {
    order_ids: datos.orderIds,
    pagos: datos.pagos.map((pago) => ({ ...pago, offline: true })),
    descuento,
    descuento_tipo: descuento > 0 ? (datos.descuentoTipo ?? 'fixed') : null,
    descuento_motivo: datos.descuentoMotivo,
    propina: datos.propina,
    session_id: datos.sessionId,
    clave: datos.clave,
    paid_at: momentoServidor(),
    monto: datos.monto,
    etiqueta: datos.etiqueta,
    ...(descuento > 0 &&
      pinDescuento && { pin_descuento: await protegerPin(pinDescuento), branch_id: datos.branchId }),
    ...(cliente && { cliente, branch_id: datos.branchId }),
  }
}

export async function encolarCobro(
  gestor: Encolador,
  datos: DatosCobro,
  origen?: OrigenOperacion,
): Promise<OperacionCola<'cobrar'>> {
  return gestor.encolar('cobrar', await cobroEnCola(datos), origen)
}

export interface DatosAperturaCaja {
  readonly sessionId: string
  readonly branchId: string
  readonly fondo: number
  /** ISO time. */
  readonly openedAt: string
}

/**
 * Both the session's id and its opening time come from the caller. The time is not taken afresh
 * here, unlike that of a charge or a withdrawal.
 */
export function encolarAperturaCaja(
  gestor: Encolador,
  { sessionId, branchId, fondo, openedAt }: DatosAperturaCaja,
): Promise<OperacionCola<'abrir_caja'>> {
  return gestor.encolar('abrir_caja', {
    session_id: sessionId,
    branch_id: branchId,
    fondo,
    opened_at: openedAt,
  })
}

export interface DatosRetiro {
  readonly sessionId: string
  readonly monto: number
  readonly motivo: string
  /** The id that the first attempt inserted. */
  readonly withdrawalId?: string
}

/**
 * A given `withdrawalId` is kept, so that both attempts name the same withdrawal. Without one each
 * call makes a new id: build the payload once per withdrawal, since a second call would describe
 * another.
 */
export function retiroEnCola({
  sessionId,
  monto,
  motivo,
  withdrawalId = nuevoUuid(),
}: DatosRetiro): RetiroEnCola {
  return {
    withdrawal_id: withdrawalId,
    session_id: sessionId,
    monto,
    motivo,
    creado_en: momentoServidor(),
  }
}

export function encolarRetiro(
  gestor: Encolador,
  datos: DatosRetiro,
  origen?: OrigenOperacion,
): Promise<OperacionCola<'retiro'>> {
  return gestor.encolar('retiro', retiroEnCola(datos), origen)
}

export interface DatosCancelacionItem {
  readonly itemId: string
  readonly orderId: string
  readonly pin: string
  readonly reason: string
  readonly cantidad: number
  readonly vistos: number
  readonly nombre: string
  readonly unitPrice: number
  /** The `p_op_id` that the first attempt sent. */
  readonly opId?: string
  /**
   * When true, the operation enters the queue already in the state 'hecho'; otherwise no state is
   * passed and the queue decides.
   */
  readonly hecha?: boolean
}

export async function encolarCancelacionItem(
  gestor: Encolador,
  datos: DatosCancelacionItem,
): Promise<OperacionCola<'cancelar_item'>> {
  // The cancellation's origin is built here from `opId`, which stays undefined when there was no
  // first attempt. `cantidad` and `unit_price` go along so that the amount can be shown later
  // without the order.
  return gestor.encolar(
    'cancelar_item',
    {
      item_id: datos.itemId,
      order_id: datos.orderId,
      pin: await protegerPin(datos.pin),
      reason: datos.reason,
      cantidad: datos.cantidad,
      vistos: datos.vistos,
      nombre: datos.nombre,
      unit_price: datos.unitPrice,
      creado_en: momentoServidor(),
    },
    { op_id: datos.opId, ...(datos.hecha && { estado: 'hecho' }) },
  )
}
