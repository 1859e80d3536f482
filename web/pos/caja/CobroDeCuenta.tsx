/*
 * Runs the payment dialog of one open account together with the dialogs for voiding, transferring
 * and cancelling that open over it. The account is a snapshot, so before charging or printing its
 * total is compared with the list this till holds, and a difference leads to a reload instead. A
 * charge also waits for what other devices know, may ask the cashier to confirm, and then goes to
 * cobrarCuenta under a key that outlives the dialog. After a change, the account is looked up
 * again by its orders and replaces the snapshot, or closes the dialog if it is gone.
 */
import { type Dispatch, type SetStateAction, useEffect, useRef, useState } from 'react'
import { siLlega } from '@/core/conexion/limiteDeEspera.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { nombreDeCuenta } from '@/core/pedidos/tiposDePedido.ts'
import { cambioDeTotal, useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { anularRenglon, loQueVaJunto } from '@/pos/cancelacion/anularRenglon.ts'
import {
  AVISO_CANCELAR_POR_SINCRONIZAR,
  AVISO_CANCELAR_SIN_INTERNET,
  CancelOrderModal,
  type PedidoPorCancelar,
} from '@/pos/cancelacion/CancelOrderModal.tsx'
import { DialogoEliminarProducto } from '@/pos/cancelacion/DialogoEliminarProducto.tsx'
import { pedidoPorCancelar } from '@/pos/cancelacion/pedidoPorCancelar.ts'
import { avisarCobro } from '@/pos/cobro/avisarCobro.ts'
import { cobrarCuenta, vaALaCola } from '@/pos/cobro/cobrarCuenta.ts'
import type { DetallesCobro } from '@/pos/cobro/DetallesCobro.ts'
import { DialogoCobro } from '@/pos/cobro/DialogoCobro.tsx'
import { esCobroSinRegistrar } from '@/pos/cola/consultasCola.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { traducirIds } from '@/pos/cola/traducirIds.ts'
import type { ColaOffline } from '@/pos/cola/useColaOffline.ts'
import { porCobrar } from '@/pos/cuentas/agruparCuentas.ts'
import type { CuentaAbierta, RenglonPedido } from '@/pos/cuentas/CuentaAbierta.ts'
import { leerAnulados, type RenglonAnulado } from '@/pos/cuentas/leerAnulados.ts'
import { leerPagadoEnOtraCaja, type PagadoEnOtraCaja } from '@/pos/cuentas/leerPagadoEnOtraCaja.ts'
import { leerRondasSinRegistrar, type RenglonSinRegistrar } from '@/pos/cuentas/leerRondasSinRegistrar.ts'
import { totalCobrado } from '@/pos/cuentas/pagadosPorCompleto.ts'
import type { CuentasAbiertas } from '@/pos/cuentas/useCuentasAbiertas.ts'
import { DialogoTransferirMesa } from '@/pos/mesas/DialogoTransferirMesa.tsx'
import { imprimirCuentaNavegador } from '@/pos/papel/imprimirCuentaNavegador.ts'
import { imprimirTicketTermico } from '@/pos/papel/imprimirTicketTermico.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar, type Pregunta } from '@/ui/confirmar.tsx'

/** The keys of charges, which outlive the dialog: a charge tried again must not become a second one. */
export interface ClavesDeCobro {
  /**
   * Asked for at the moment of charging. After a result of "fallido" or "cambio" the key is not
   * forgotten, so the next attempt can be recognised as the same charge.
   */
  readonly para: (cuenta: CuentaAbierta) => string
  /**
   * Called once a charge is settled, or when cancelled orders have turned the account into a
   * different one.
   */
  readonly olvidar: () => void
}

interface CobroDeCuentaProps {
  /**
   * The account as it was when the dialog opened: what other tills do meanwhile does not change it under the cashier's
   * eyes.
   */
  readonly cuenta: CuentaAbierta
  /**
   * Must be the state setter itself, not a plain callback: reabrir passes an updater function to
   * see which account is on show at that moment.
   */
  readonly onCuenta: Dispatch<SetStateAction<CuentaAbierta | null>>
  readonly sesion: SesionCaja | null
  readonly cola: ColaOffline
  readonly cuentas: CuentasAbiertas
  readonly claves: ClavesDeCobro
  /** Told what the customer gets back. */
  readonly onCobrada: (cambio: number) => void
}

/** What only another device knows of an account. */
interface SabidoEnOtra {
  readonly pagado: PagadoEnOtraCaja
  readonly pedido: readonly RenglonSinRegistrar[]
}

/**
 * Stands for "nothing known" until the first read answers, in the state as well as in the ref.
 */
const NADA_EN_OTRA: SabidoEnOtra = { pagado: { monto: 0, cobro: null }, pedido: [] }

async function leerSabidoEnOtra(cuenta: CuentaAbierta): Promise<SabidoEnOtra> {
  const [pagado, pedido] = await Promise.all([leerPagadoEnOtraCaja(cuenta), leerRondasSinRegistrar(cuenta)])
  return { pagado, pedido }
}

/**
 * What to ask before money is taken that somebody else has taken already, or that is less than the guests owe; null where
 * nobody knows of such a thing.
 */
function preguntaPorOtroEquipo(cuenta: CuentaAbierta, { pagado, pedido }: SabidoEnOtra): Pregunta | null {
  // The order matters, since just one question is asked. A charge waiting on this device comes
  // first, then money received elsewhere, then rounds that have not arrived. With 120 paid
  // elsewhere and one round missing, the cashier is asked about the 120.
  if (cuenta.cobroDeOtro) return preguntaYaCobrada(cuenta, cuenta.cobroDeOtro)
  if (pagado.monto > 0) return preguntaPagadaEnOtra(pagado)
  return pedido.length > 0 ? preguntaFaltaAlgo(pedido) : null
}

function preguntaFaltaAlgo(pedido: readonly RenglonSinRegistrar[]): Pregunta {
  const cuales = pedido.map(({ quantity, nombre }) => `${quantity}× ${nombre}`).join(', ')
  // Quantity times customer price, added up: 2 at 45 and 1 at 30 make 120 in the title.
  const monto = pedido.reduce((suma, { quantity, precio_cliente }) => suma + quantity * precio_cliente, 0)
  return {
    titulo: `A esta cuenta le faltan ${formatearImporte(monto)}`,
    texto: `${cuales}: se pidió sin internet en otro equipo y no se ha subido. Si nadie lo anotó otra vez en esta cuenta y cobras ahora, se van sin pagarlo.`,
    accion: 'Cobrar sin eso',
    destructiva: true,
  }
}

/**
 * Besides warning of a double payment, works out whether the guests ordered more after that
 * charge. With a total of 500, 50 in clubPrevio and 400 charged, 50 is left and the extra sentence
 * appears. The difference is rounded to cents first, so that floating-point residue does not count
 * as a debt.
 */
function preguntaYaCobrada(
  { totalAmount, clubPrevio }: CuentaAbierta,
  cobro: OperacionCola<'cobrar'>,
): Pregunta {
  const falta = esCobroSinRegistrar(cobro)
    ? 'ese cobro no quedó registrado: lo revisa un encargado'
    : 'falta que entre para subir ese cobro'
  // Perhaps only because a void of that person's still waits, too.
  const sumaMas = redondearCentavos(totalAmount - clubPrevio - totalCobrado(cobro.payload)) > 0
  return {
    titulo: 'Esta cuenta ya se cobró',
    texto: `Otra persona recibió ${formatearImporte(cobro.payload.monto)} por ella en este equipo, y ${falta}. Si la cobras, se paga dos veces.${sumaMas ? ' Si después pidieron algo más, eso falta por cobrar: la Caja dice cuánto cuando entre quien la cobró.' : ''}`,
    accion: 'Cobrar otra vez',
    destructiva: true,
  }
}

function preguntaPagadaEnOtra({ monto, cobro }: PagadoEnOtraCaja): Pregunta {
  return {
    titulo: `Por esta cuenta ya se pagaron ${formatearImporte(monto)}`,
    texto: cobro
      ? `Los recibió ${cobro} en otro equipo, y falta que entre ahí para subir ese cobro. Pregúntale antes de cobrarla: la pagarían dos veces.`
      : 'Ese cobro no quedó registrado. Cóbrala en la caja que lo recibió: ahí dice cuánto falta. Si la cobras aquí, lo pagan dos veces.',
    accion: 'Cobrar todo aquí',
    destructiva: true,
  }
}

/**
 * One slot for whatever lies over the payment dialog, so two of these can't be open at once.
 * Voiding carries its line along, because the dialog needs to know which one.
 */
type Encima =
  | { readonly tipo: 'anular'; readonly renglon: RenglonPedido }
  | { readonly tipo: 'transferir' }
  | { readonly tipo: 'cancelar' }

/** Everything that is done with one open account: charge it, take something off, move it, cancel it. */
export function CobroDeCuenta({
  cuenta,
  onCuenta,
  sesion,
  cola,
  cuentas,
  claves,
  onCobrada,
}: CobroDeCuentaProps) {
  const { enLinea } = useConexion()
  const { currentBranchId, branches, currentBranch } = useBranch()
  const [anulados, setAnulados] = useState<readonly RenglonAnulado[]>([])
  const [enOtra, setEnOtra] = useState(NADA_EN_OTRA)
  // Holds the running read, while the state above holds its last answer. The state is enough for
  // drawing, but cobrar has to wait for the answer itself, and a render can't give it that.
  const leyendo = useRef(Promise.resolve(NADA_EN_OTRA))
  const [encima, setEncima] = useState<Encima | null>(null)
  const { gestor } = cola

  useEffect(() => {
    // When the account or the queue manager changes, answers to the earlier reads may still
    // arrive. The flag drops them, so that one account never shows another's voids or payments.
    let vigente = true
    void leerAnulados(cuenta, gestor?.cola.ops ?? []).then((leidos) => vigente && setAnulados(leidos))
    const leido = leerSabidoEnOtra(cuenta)
    leyendo.current = leido
    void leido.then((sabido) => vigente && setEnOtra(sabido))
    return () => {
      vigente = false
    }
  }, [cuenta, gestor])

  const cerrar = () => onCuenta(null)
  const enEspera = vaALaCola(cuenta, sesion, gestor?.cola)
  // Computed on each render for display. cobrar asks again with the awaited answer, which may be
  // newer than this one.
  const otroCobro = preguntaPorOtroEquipo(cuenta, enOtra)

  const { volverAVer, aviso } = useLoVisto(async () => {
    // What this till knows already shows at once, also on a line that never answers.
    const actual = await reabrir(debeOtroTotal() ? cuentas.recalcular() : cuentas.cargarCuentasAbiertas())
    if (!actual) {
      avisar.error('La cuenta ya no está abierta', {
        descripcion: 'La cobraron o cancelaron en otro equipo. Aquí no se hizo nada.',
      })
      return
    }
    // "cuenta" is still the snapshot from before the reload, although reabrir has already put the
    // new one on show. That is why the two totals can be compared here.
    return cambioDeTotal(porCobrar(cuenta), porCobrar(actual))
  })

  // Resolves to false just where volverAVer has run because the total moved, and to true in the
  // other cases, including a closed drawer and a declined question. The checks come before the key
  // is requested, so a charge that stops at them has sent nothing.
  async function cobrar(detalles: DetallesCobro): Promise<boolean> {
    if (!sesion) {
      avisar.error('Caja cerrada', { descripcion: 'Abre la caja para cobrar.' })
      return true
    }
    // The backend would say so, but without network nobody does: the queue would bring a payment that is too small.
    if (debeOtroTotal()) {
      await volverAVer()
      return false
    }
    // Who is fast charges before the other devices' charges are known: the guests would pay twice.
    const pregunta = preguntaPorOtroEquipo(cuenta, (await siLlega(leyendo.current)) ?? enOtra)
    if (pregunta && !(await confirmar(pregunta))) return true
    const resultado = await cobrarCuenta({
      cuenta,
      detalles,
      sesion,
      clave: claves.para(cuenta),
      gestor,
      branchId: currentBranchId,
    })
    switch (resultado.tipo) {
      case 'cambio':
        // Leaves before the notice and the reload below, since volverAVer reloads the account
        // itself. The key stays.
        await volverAVer()
        return false
      case 'fallido':
        // It keeps its key: the backend may have carried it out.
        break
      case 'yaCobrada':
        claves.olvidar()
        break
      case 'cobrado':
      case 'guardado':
        claves.olvidar()
        onCobrada(detalles.cambio ?? 0)
        void gestor?.olvidarCobros(
          cuenta.cobrosSinRegistrar.map(({ op_id }) => op_id),
          detalles.yaPagado
            ? 'Se registró después, con la cuenta completa'
            : 'Se devolvió, y la cuenta se cobró de nuevo',
        )
    }
    avisarCobro(resultado, cuenta, detalles.method)
    // A charge that was only stored is known to this till's queue, so the list is worked out again
    // from there. The other results read the accounts anew, also after a failure, because the
    // charge may have gone through.
    void (resultado.tipo === 'guardado' ? cuentas.recalcular() : cuentas.cargarCuentasAbiertas())
    return true
  }

  /**
   * Shows the account as it is now, at whatever table; it may have ended, and then others may sit at its own. A cashier who
   * has gone on to another one stays there.
   */
  async function reabrir(lista: Promise<readonly CuentaAbierta[]>): Promise<CuentaAbierta | null> {
    const actual = buscarEn(await lista) ?? null
    // The updater compares with the account on show now, not the one at the time of the call,
    // since the cashier may have switched during the wait. If the account has ended, "actual" is
    // null and the dialog closes.
    onCuenta((mostrada) => (mostrada?.key === cuenta.key ? actual : mostrada))
    return actual
  }

  function buscarEn(abiertas: readonly CuentaAbierta[]): CuentaAbierta | undefined {
    const mapa = gestor?.cola.mapa ?? {}
    // Ids from both sides go through the same map, so an order is found whether the snapshot or
    // the list carries its id from before the upload. One shared order is enough, so an account is
    // still recognised after some of its orders were cancelled or others were added.
    const suyos = new Set(cuenta.orders.map(({ id }) => traducirIds(id, mapa)))
    return abiertas.find(({ orders }) => orders.some(({ id }) => suyos.has(traducirIds(id, mapa))))
  }

  /** Whether this till knows by now that the guests owe more than the dialog says, or less. */
  function debeOtroTotal(): boolean {
    // Looks just at the list already in memory and makes no request. An account that is missing
    // from it counts as unchanged here; it is volverAVer that reports one that has ended.
    const vigente = buscarEn(cuentas.cuentas)
    return vigente !== undefined && cambioDeTotal(porCobrar(cuenta), porCobrar(vigente)) !== undefined
  }

  /** Prints no bill that the guests would pay short: the cashier first sees what was added. */
  async function imprimir(enPapel: () => unknown): Promise<void> {
    if (debeOtroTotal()) await volverAVer()
    else await enPapel()
  }

  function alCancelarPedidos(cancelados: readonly string[], todos: boolean): void {
    avisar.exito(cancelados.length === 1 ? 'Pedido cancelado' : `${cancelados.length} pedidos cancelados`, {
      descripcion: todos
        ? 'Quedó registrado con el motivo.'
        : 'Algunos pedidos no se cancelaron: revisa el aviso.',
    })
    // What is left is another account, and another charge.
    claves.olvidar()
    const entera = cuenta.orders.every(({ id }) => cancelados.includes(id))
    if (entera) {
      cerrar()
      void cuentas.cargarCuentasAbiertas()
    } else {
      void reabrir(cuentas.cargarCuentasAbiertas())
    }
  }

  // The payment dialog stays mounted beneath the others. When voiding a line that goes together
  // with others, the quantity is capped at 1 and the names are joined with a plus sign.
  return (
    <>
      <DialogoCobro
        cuenta={cuenta}
        voidedItems={anulados}
        otroCobro={otroCobro}
        aviso={aviso}
        sinInternet={!enLinea || enEspera}
        cancelOrderBloqueo={
          !enLinea
            ? AVISO_CANCELAR_SIN_INTERNET
            : cuenta.offline && enEspera
              ? AVISO_CANCELAR_POR_SINCRONIZAR
              : null
        }
        onConfirmPayment={cobrar}
        onCerrar={cerrar}
        onVoidItem={(renglon) => setEncima({ tipo: 'anular', renglon })}
        onTransferTable={() => setEncima({ tipo: 'transferir' })}
        onCancelOrder={() => setEncima({ tipo: 'cancelar' })}
        onDriverAssigned={() => void cuentas.cargarCuentasAbiertas()}
        onPrintThermal={(importes) =>
          imprimir(() =>
            imprimirTicketTermico(cuenta, importes, { sucursal: currentBranch, sucursales: branches.length }),
          )
        }
        onPrintBrowser={(importes) => void imprimir(() => imprimirCuentaNavegador(cuenta, importes))}
      />
      {encima?.tipo === 'anular' && (
        <DialogoEliminarProducto
          abierto
          onCerrar={() => setEncima(null)}
          itemName={loQueVaJunto(cuenta, encima.renglon)
            .map(({ product_name }) => product_name)
            .join(' + ')}
          pedido={
            cuenta.orders.find(({ order_items }) => order_items.some(({ id }) => id === encima.renglon.id))
              ?.id
          }
          maxQuantity={loQueVaJunto(cuenta, encima.renglon).length > 1 ? 1 : encima.renglon.quantity || 1}
          sinInternet={!enLinea}
          onConfirmVoid={async (pin, motivo, cantidad) => {
            const { enCola } = await anularRenglon({
              cuenta,
              renglon: encima.renglon,
              pin,
              motivo,
              cantidad,
              gestor,
            })
            // A queued void is known just to this till, so recalculating is what shows it.
            // Awaiting the refresh means the confirmation ends with the new account already in
            // place.
            await reabrir(enCola ? cuentas.recalcular() : cuentas.cargarCuentasAbiertas())
          }}
          releer={async () => {
            const actual = await reabrir(cuentas.cargarCuentasAbiertas())
            const renglon = actual?.orders
              .flatMap(({ order_items }) => order_items)
              .find(({ id }) => id === encima.renglon.id)
            // Swaps in the line as it was just read, so the name and the maximum quantity in the
            // dialog follow it. If the line or the whole account is gone, the old one stays and 0
            // is returned as the quantity left.
            if (renglon) setEncima({ tipo: 'anular', renglon })
            return renglon?.quantity ?? 0
          }}
        />
      )}
      <DialogoTransferirMesa
        abierto={encima?.tipo === 'transferir'}
        onCerrar={() => setEncima(null)}
        sourceTable={
          cuenta.tableId && cuenta.tableNumber
            ? { id: cuenta.tableId, table_number: cuenta.tableNumber }
            : null
        }
        pedidos={cuenta.orders}
        onTransferComplete={() => {
          setEncima(null)
          // The snapshot still names the old table, so the payment dialog closes too instead of
          // going on with it.
          cerrar()
          void cuentas.cargarCuentasAbiertas()
        }}
      />
      <CancelOrderModal
        abierto={encima?.tipo === 'cancelar'}
        onCerrar={() => setEncima(null)}
        titulo={nombreDeCuenta(cuenta, 'Orden')}
        pedidos={pedidosPorCancelar(cuenta)}
        releer={async () => {
          const actual = await reabrir(cuentas.cargarCuentasAbiertas())
          // An account that has ended leaves no orders to cancel, hence the empty list.
          return actual ? pedidosPorCancelar(actual) : []
        }}
        onCancelled={alCancelarPedidos}
      />
    </>
  )
}

function pedidosPorCancelar({ orders, entregado }: CuentaAbierta): PedidoPorCancelar[] {
  return orders.map((pedido) => {
    const porCancelar = pedidoPorCancelar(pedido, entregado)
    const hora = formatearFecha(pedido.created_at, 'hora')
    // The time tells apart orders of the same account whose labels are alike: "Orden" with 14:30
    // becomes "Orden · 14:30". Without a formatted time the label stays as it was, with no
    // dangling separator.
    return hora ? { ...porCancelar, etiqueta: `${porCancelar.etiqueta} · ${hora}` } : porCancelar
  })
}
