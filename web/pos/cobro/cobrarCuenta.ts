import { leerConexion } from '@/core/conexion/conexion.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { protegerPin } from '@/core/local/pinProtegido.ts'
import { esCambio } from '@/core/pedidos/useLoVisto.tsx'
import type { LineaPago } from '@/payments/MetodoPago.ts'
import { sinLoDevuelto, sumarPagos } from '@/pos/cobro/cobroAnterior.ts'
import { armarPagos } from '@/pos/cobro/cobroCaja.ts'
import type { DetallesCobro } from '@/pos/cobro/DetallesCobro.ts'
import { type ClienteLigado, clienteDeCobro } from '@/pos/cobro/ligarCliente.ts'
import { rechazar } from '@/pos/cola/conPermiso.ts'
import { esCobroSinRegistrar, hablaDe, tieneOperacionesPendientes } from '@/pos/cola/consultasCola.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { hacer } from '@/pos/cola/hacer.ts'
import type { CobroEnCola, EstadoCola } from '@/pos/cola/OperacionCola.ts'
import { traePista } from '@/pos/cola/pistaDeRechazo.ts'
import { traducirIds } from '@/pos/cola/traducirIds.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { tipoDeCuenta } from '@/pos/cuentas/tipoDeCuenta.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

interface Cobro {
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
  // and only the queue knows what was refused of it. A dish whose void was refused is known to the backend.
  const rechazada = () =>
    hablaDe(
      ops.filter(({ estado, tipo }) => estado === 'rechazado' && tipo !== 'cancelar_item'),
      suyos,
    )
  return tieneOperacionesPendientes(ops, suyos) || (cuenta.offline && rechazada())
}

/** Records the sale, in the backend or in this till's queue. It never throws. */
export async function cobrarCuenta(escrito: Cobro): Promise<ResultadoCobro> {
  const { gestor, detalles, sesion } = escrito
  // The screen may still know its orders by the ids that this device gave them.
  const cobro = { ...escrito, cuenta: traducirIds(escrito.cuenta, gestor?.cola.mapa ?? {}) }
  const porCola = vaALaCola(cobro.cuenta, sesion, gestor?.cola)
  const saldo = porCola ? 0 : (detalles.clubMonto ?? 0)
  try {
    const payload = await armarCobro(cobro, saldo)
    const { hecho, enCola } = await hacer(
      gestor,
      { tipo: 'cobrar', payload },
      {
        porCola,
        club: saldo ? { monto: saldo, autorizacion: detalles.clubAutorizacion ?? null } : undefined,
        async paraLaCola(op_id) {
          await exigirSinCobrar(gestor, payload, op_id)
          return payload
        },
      },
    )
    if (!hecho) return { tipo: 'guardado', monto: payload.monto }
    const sinGuardar = hecho.cliente?.tipo === 'sinRed' && !enCola
    return {
      tipo: 'cobrado',
      cobrado: hecho.cobrado,
      pagos: hecho.pagos ?? payload.pagos,
      metodo: hecho.metodo ?? detalles.method,
      repetido: hecho.repetido === true,
      cliente: sinGuardar
        ? { tipo: 'noGuardado', mensaje: 'Se fue el internet después de cobrar.' }
        : hecho.cliente,
    }
  } catch (causa) {
    console.error('Error al cobrar:', causa)
    if (traePista(causa, 'cuenta_cobrada')) return { tipo: 'yaCobrada' }
    if (esCambio(causa)) return { tipo: 'cambio' }
    const mensaje = palabrasDelError(causa, 'No se pudo completar el cobro. Revisa e intenta de nuevo.')
    return { tipo: 'fallido', mensaje }
  }
}

/** Without network nobody else knows that another window of this till has just taken the money. */
async function exigirSinCobrar(
  gestor: GestorSincronizacion | null,
  { order_ids }: CobroEnCola,
  op_id: string | undefined,
): Promise<void> {
  await gestor?.cola.releer()
  const otros = gestor?.cola.ops.filter(
    (op) => op.tipo === 'cobrar' && op.op_id !== op_id && !esCobroSinRegistrar(op),
  )
  if (otros && hablaDe(otros, order_ids)) throw rechazar('La cuenta ya se cobró', 'cuenta_cobrada').error
}

/** The charge as the backend and the queue get it. Balance of the club pays `saldo` of it. */
export async function armarCobro(cobro: Cobro, saldo = 0): Promise<CobroEnCola> {
  const { cuenta, detalles, branchId: branch_id } = cobro
  const { discountAmount: descuento, discountPin } = detalles
  const { corto } = tipoDeCuenta(cuenta)
  const cliente = clienteDeCobro(detalles)
  return {
    order_ids: cuenta.orders.map(({ id }) => id),
    pagos: pagosDe(cobro, saldo),
    descuento,
    descuento_tipo: descuento > 0 ? (detalles.discountType ?? 'fixed') : null,
    descuento_motivo: detalles.discountReason,
    propina: detalles.tips,
    session_id: cobro.sesion.id,
    clave: cobro.clave,
    paid_at: momentoServidor(),
    monto: montoDe(cobro, saldo),
    etiqueta: cuenta.orderNumber ? `${corto} #${cuenta.orderNumber}` : corto,
    ...(descuento > 0 && discountPin && { pin_descuento: await protegerPin(discountPin), branch_id }),
    ...(cliente && { cliente, branch_id }),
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
