import { conForma } from '@/core/backend/conForma.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { leerConexion, marcarSinConexion } from '@/core/conexion/conexion.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { esCambio } from '@/core/pedidos/useLoVisto.tsx'
import type { LineaPago } from '@/payments/MetodoPago.ts'
import { mostrandoPin } from '@/pos/cancelacion/mostrandoPin.ts'
import { sinLoDevuelto, sumarPagos } from '@/pos/cobro/cobroAnterior.ts'
import { armarPagos } from '@/pos/cobro/cobroCaja.ts'
import type { DetallesCobro } from '@/pos/cobro/DetallesCobro.ts'
import { type ClienteLigado, clienteDeCobro, ligarCliente } from '@/pos/cobro/ligarCliente.ts'
import { esCobroSinRegistrar, hablaDe, tieneOperacionesPendientes } from '@/pos/cola/consultasCola.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import type { EstadoCola } from '@/pos/cola/OperacionCola.ts'
import { traePista } from '@/pos/cola/pistaDeRechazo.ts'
import { sinPerder } from '@/pos/cola/sinPerder.ts'
import { traducirIds } from '@/pos/cola/traducirIds.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { tipoDeCuenta } from '@/pos/cuentas/tipoDeCuenta.ts'
import { cobroEnCola, type DatosCobro, encolarCobro } from '@/pos/offline/encolar.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

export interface Cobro {
  readonly cuenta: CuentaAbierta
  readonly detalles: DetallesCobro
  readonly sesion: SesionCaja
  readonly clave: string
  readonly gestor: GestorSincronizacion | null
  readonly branchId: string | null
}

export type ResultadoCobro =
  | {
      readonly tipo: 'cobrado'
      readonly cobrado: number
      readonly pagos: readonly LineaPago[]
      readonly metodo: string
      /** The sale had been recorded by an earlier try, whose answer was lost. */
      readonly repetido: boolean
      readonly cliente: ClienteLigado | null
    }
  | { readonly tipo: 'guardado'; readonly monto: number }
  /** The account had been charged before, perhaps at another till. */
  | { readonly tipo: 'yaCobrada' }
  /** The account's orders are no longer what the cashier saw. */
  | { readonly tipo: 'cambio' }
  | { readonly tipo: 'fallido'; readonly mensaje: string }

/**
 * Whether the charge has to wait in the queue: without network, and behind whatever the queue still holds of these
 * orders or of the session.
 */
export function vaALaCola(
  cuenta: CuentaAbierta,
  sesion: SesionCaja | null,
  cola: Pick<EstadoCola, 'ops' | 'mapa'> | null | undefined,
): boolean {
  if (!leerConexion().enLinea || sesion?.local) return true
  const { ops, mapa } = cola ?? { ops: [], mapa: {} }
  const ids = [...cuenta.orders.map(({ id }) => id), sesion?.id]
  const suyos = [...ids, ...traducirIds(ids, mapa)]
  // `cuenta` is a copy from the moment it was opened. If that was without network, the queue may have been sent since,
  // and only the queue knows what was refused of it.
  const rechazada = () =>
    hablaDe(
      ops.filter(({ estado }) => estado === 'rechazado'),
      suyos,
    )
  return tieneOperacionesPendientes(ops, suyos) || (cuenta.offline && rechazada())
}

/** Records the sale, in the backend or in this till's queue. It never throws. */
export async function cobrarCuenta(escrito: Cobro): Promise<ResultadoCobro> {
  const { cola } = escrito.gestor ?? {}
  // The screen may still know its orders by the ids that this device gave them.
  const cobro = { ...escrito, cuenta: traducirIds(escrito.cuenta, cola?.mapa ?? {}) }
  try {
    if (vaALaCola(cobro.cuenta, cobro.sesion, cola)) return await guardarEnCola(cobro)
    const op = { tipo: 'cobrar', payload: await cobroEnCola(datosEnCola(cobro)) } as const
    // Not guarded when balance is used, which the queue cannot take: if the page ends, the account is either charged or
    // as it was.
    return await sinPerder(
      cobro.detalles.clubMonto ? null : cobro.gestor,
      op,
      async (op_id) => (await cobrarEnBackend(cobro, op_id)) ?? (await guardarEnCola(cobro, op_id)),
    )
  } catch (causa) {
    console.error('Error al cobrar:', causa)
    if (traePista(causa, 'cuenta_cobrada')) return { tipo: 'yaCobrada' }
    if (esCambio(causa)) return { tipo: 'cambio' }
    const mensaje = palabrasDelError(causa, 'No se pudo completar el cobro. Revisa e intenta de nuevo.')
    return { tipo: 'fallido', mensaje }
  }
}

/** What the backend says of a charge. */
interface CobroHecho {
  readonly cobrado?: number | string
  readonly pagos?: LineaPago[]
  readonly metodo?: string
  readonly repetido?: boolean
}

/** Null when the backend cannot be reached and the charge may wait. */
async function cobrarEnBackend(cobro: Cobro, op_id: string): Promise<ResultadoCobro | null> {
  const { cuenta, detalles } = cobro
  const club = detalles.clubMonto ?? 0
  const pagos = pagosDe(cobro, club)
  const llamar = () =>
    mostrandoPin(detalles.discountPin, cobro.branchId, () =>
      rpcSeguro('cobrar_cuenta', {
        p_order_ids: cuenta.orders.map(({ id }) => id),
        p_pagos: pagos.map((pago) => ({ ...pago })),
        p_descuento: detalles.discountAmount,
        p_descuento_tipo: detalles.discountAmount > 0 ? (detalles.discountType ?? 'fixed') : null,
        p_propina: detalles.tips,
        p_session_id: cobro.sesion.id,
        p_clave: cobro.clave,
        p_descuento_motivo: detalles.discountReason,
        p_club: club,
        p_club_autorizacion: detalles.clubAutorizacion ?? null,
      }),
    )
  let respuesta = await llamar()
  // Balance cannot wait in the queue, and perhaps only the answer got lost: told that it failed, the cashier would charge
  // again.
  if (club > 0 && esErrorTransitorio(respuesta.error, respuesta.status)) respuesta = await llamar()
  const { error, status } = respuesta
  if (error && !esErrorTransitorio(error, status)) throw error
  const hecho = conForma<CobroHecho | null>(respuesta.data)
  // An answer that says yes and names no amount does not come from the backend.
  if (error || hecho?.cobrado === undefined) {
    marcarSinConexion()
    // Balance is allowed for this moment alone and cannot be taken later.
    if (club > 0) {
      throw new Error(
        'Se fue el internet y no se sabe si quedó cobrada. Revísala cuando vuelva, o cóbrala sin saldo del Club.',
      )
    }
    return null
  }
  const comprador = clienteDeCobro(detalles)
  let cliente = comprador && (await ligarCliente(idsDe(cuenta), cobro.clave, comprador))
  // Noted in the queue as done: the network may go before the accounts are read again, and this one must not look
  // unpaid. If the note fails, the sale stands all the same. Where the line went before the customer was on it, the queue sends
  // both once more: the charge counts once.
  const sinPin = { ...datosEnCola(cobro, club), pinDescuento: null }
  const origen = cliente?.tipo === 'sinRed' ? { op_id } : { op_id, estado: 'hecho' as const }
  const anotado = cobro.gestor && (await encolarCobro(cobro.gestor, sinPin, origen).catch(() => null))
  if (cliente?.tipo === 'sinRed' && !anotado) {
    cliente = { tipo: 'noGuardado', mensaje: 'Se fue el internet después de cobrar.' }
  }
  return {
    tipo: 'cobrado',
    cobrado: Number(hecho.cobrado),
    pagos: hecho.pagos ?? pagos,
    metodo: hecho.metodo ?? detalles.method,
    repetido: hecho.repetido === true,
    cliente,
  }
}

async function guardarEnCola(cobro: Cobro, op_id?: string): Promise<ResultadoCobro> {
  if (!cobro.gestor) throw new Error('No se pudo abrir la cola local')
  // Without network nobody else knows that another window of this till has just taken the money.
  await cobro.gestor.cola.releer()
  const otros = cobro.gestor.cola.ops.filter(
    (op) => op.tipo === 'cobrar' && op.op_id !== op_id && !esCobroSinRegistrar(op),
  )
  if (
    hablaDe(
      otros,
      cobro.cuenta.orders.map(({ id }) => id),
    )
  ) {
    return { tipo: 'yaCobrada' }
  }
  await encolarCobro(cobro.gestor, datosEnCola(cobro), { op_id })
  return { tipo: 'guardado', monto: montoDe(cobro, 0) }
}

const idsDe = ({ orders }: CuentaAbierta) => orders.map(({ id }) => id)

function datosEnCola(cobro: Cobro, club = 0): DatosCobro {
  const { cuenta, detalles } = cobro
  const { corto } = tipoDeCuenta(cuenta)
  return {
    orderIds: idsDe(cuenta),
    pagos: pagosDe(cobro, club),
    descuento: detalles.discountAmount,
    descuentoTipo: detalles.discountType,
    descuentoMotivo: detalles.discountReason,
    propina: detalles.tips,
    sessionId: cobro.sesion.id,
    clave: cobro.clave,
    monto: montoDe(cobro, club),
    etiqueta: cuenta.orderNumber ? `${corto} #${cuenta.orderNumber}` : corto,
    pinDescuento: detalles.discountPin ?? null,
    branchId: cobro.branchId,
    cliente: clienteDeCobro(detalles),
  }
}

/** The money that goes into the drawer or over its card terminal. */
function montoDe({ cuenta, detalles }: Cobro, club: number): number {
  if (cuenta.paidOnline) return 0
  return redondearCentavos(
    cuenta.totalAmount - detalles.discountAmount - cuenta.clubPrevio - club + detalles.tips,
  )
}

function pagosDe(cobro: Cobro, club: number): LineaPago[] {
  const { cuenta, detalles } = cobro
  if (cuenta.paidOnline) return []
  const referencia = detalles.referencia?.trim().slice(0, 120)
  const total = montoDe(cobro, club)
  const antes = sinLoDevuelto(detalles.yaPagado ?? [], total)
  const ahora = armarPagos(detalles.method, total - sumarPagos(antes), detalles.partes).map((pago) =>
    referencia && pago.metodo !== 'efectivo' ? { ...pago, referencia } : pago,
  )
  return antes.length === 0 ? ahora : [...antes, ...ahora.filter(({ monto }) => monto > 0)]
}
