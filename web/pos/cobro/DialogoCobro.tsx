/*
 * Charges an open account, or closes one already paid online, and hands the details to
 * onConfirmPayment. What the cashier enters is state; amounts, the message about what is missing
 * and whether the sale can be finished are worked out again on each render, so they follow an
 * account that changes while the dialog stands. Discount, club balance, tip and earlier payments
 * go into importesCobro, and the rest to pay goes on to repartirPago and pagoCompleto. From these
 * come pagado and falta, which decide completo. The function cobrar sends these same values, so
 * the charge matches what the screen showed.
 */
import { ArrowLeftRight, Ban } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { propinasSugeridas } from '@/core/dinero/propinasSugeridas.ts'
import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import { nombreDeCuenta } from '@/core/pedidos/tiposDePedido.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { useReglasLeidas } from '@/ordering/club/useReglasClub.ts'
import { RequiereInternet } from '@/pos/caja/RequiereInternet.tsx'
import { SIN_CLUB } from '@/pos/club/EstadoClubCobro.ts'
import {
  ClienteCobro,
  type ClienteEscrito,
  type ClienteLeido,
  leerCliente,
  SIN_CLIENTE,
} from '@/pos/cobro/ClienteCobro.tsx'
import { pagosAnteriores, pinAnterior, propinaAnterior, sumarPagos } from '@/pos/cobro/cobroAnterior.ts'
import { sugierePropina } from '@/pos/cobro/cobroCaja.ts'
import { DatosDeEntrega } from '@/pos/cobro/DatosDeEntrega.tsx'
import type { DescuentoAplicado } from '@/pos/cobro/DescuentoAplicado.ts'
import { DescuentoDeCuenta } from '@/pos/cobro/DescuentoDeCuenta.tsx'
import type { DetallesCobro, ImportesCuenta } from '@/pos/cobro/DetallesCobro.ts'
import { FormaDePago } from '@/pos/cobro/FormaDePago.tsx'
import { ImpresionDeCuenta } from '@/pos/cobro/ImpresionDeCuenta.tsx'
import {
  cambioPorDar,
  importesCobro,
  pagoCompleto,
  pideReferencia,
  repartirPago,
} from '@/pos/cobro/importesCobro.ts'
import { PagadoAntes } from '@/pos/cobro/PagadoAntes.tsx'
import { type PagoEscrito, SIN_PAGO } from '@/pos/cobro/PagoEscrito.ts'
import { Propina } from '@/pos/cobro/Propina.tsx'
import { quienCompra } from '@/pos/cobro/quienCompra.ts'
import { ReferenciaDePago } from '@/pos/cobro/ReferenciaDePago.tsx'
import { ResumenCobro } from '@/pos/cobro/ResumenCobro.tsx'
import type { CuentaAbierta, RenglonPedido } from '@/pos/cuentas/CuentaAbierta.ts'
import type { RenglonAnulado } from '@/pos/cuentas/leerAnulados.ts'
import { AsignarRepartidor } from '@/pos/reparto/AsignarRepartidor.tsx'
import { Button } from '@/ui/Button.tsx'
import type { Pregunta } from '@/ui/confirmar.tsx'
import { BotonCancelar, Dialogo } from '@/ui/Dialogo.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { escribirImporte, esImporte, leerImporte } from '@/ui/importe.ts'

interface DialogoCobroProps {
  readonly cuenta: CuentaAbierta
  /**
   * Passed on to ResumenCobro for display; no amount here is worked out from them.
   */
  readonly voidedItems: readonly RenglonAnulado[]
  /** What somebody else has taken for the account: asked only at the end, the cashier would have the cash in hand. */
  readonly otroCobro: Pick<Pregunta, 'titulo' | 'texto'> | null
  /** The charge would wait in the queue, so nothing that needs the backend can be part of it. */
  readonly sinInternet: boolean
  /** Why the account cannot be cancelled now. */
  readonly cancelOrderBloqueo: string | null
  /** Why the last charge was not made, where the account is another one since. */
  readonly aviso: ReactNode
  /** False: the account has changed, and the cashier has to look at it again. */
  readonly onConfirmPayment: (detalles: DetallesCobro) => Promise<boolean>
  /**
   * Called when the cashier dismisses the dialog and after a charge that onConfirmPayment reports
   * as done, but not by a dismissal while a charge is running.
   */
  readonly onCerrar: () => void
  readonly onVoidItem: (renglon: RenglonPedido) => void
  readonly onTransferTable: () => void
  readonly onCancelOrder: () => void
  readonly onDriverAssigned: () => void
  /**
   * Gets the amounts as they stand in the dialog, with a discount or tip that has not been charged
   * yet.
   */
  readonly onPrintThermal: (importes: ImportesCuenta) => Promise<void>
  readonly onPrintBrowser: (importes: ImportesCuenta) => void
}

/** Closes an open account: what it comes to, how it is paid, who pays. Stands only while it is open. */
export function DialogoCobro({
  cuenta,
  voidedItems,
  otroCobro,
  sinInternet,
  cancelOrderBloqueo,
  aviso,
  onConfirmPayment,
  onCerrar,
  onVoidItem,
  onTransferTable,
  onCancelOrder,
  onDriverAssigned,
  onPrintThermal,
  onPrintBrowser,
}: DialogoCobroProps) {
  // Kept whole when the method changes, so a received amount or a reference already typed is still
  // there when the cashier switches back.
  const [pago, setPago] = useState<PagoEscrito>(SIN_PAGO)
  // Undefined until the cashier decides: a discount that goes with a cancelled order must not stay on the others.
  const [elegido, setElegido] = useState<DescuentoAplicado | null>()
  // Null is a decision too: the cashier took the discount away, and the saved one must not return.
  // While undefined, the saved discount is read from the account on each render and follows its
  // changes.
  const descuento = elegido === undefined ? descuentoGuardado(cuenta) : elegido
  // The initial value is read once, on mounting. Later changes of the account reach the tip only
  // through the adjustment further down, so they do not overwrite what the cashier typed.
  const [propina, setPropina] = useState(() => escribirPropina(propinaAnterior(cuenta)))
  const [cliente, setCliente] = useState<ClienteEscrito>(SIN_CLIENTE)
  const [club, setClub] = useState(SIN_CLUB)
  const reglasClub = useReglasLeidas()
  useReintento(reglasClub.isError, reglasClub.refetch)
  // While the rules are loading or could not be read this is false, and the club section stays
  // hidden.
  const hayClub = reglasClub.data?.activo === true
  // Set once the earlier payment has been handed back. It does not go back to false while the
  // dialog stands, so the full amount is due again from then on.
  const [devuelto, setDevuelto] = useState(false)
  // True from submit until the charge is refused. It blocks a second submit, the cancel buttons
  // and closing the dialog.
  const [cobrando, setCobrando] = useState(false)
  // The submit button stands in the footer, outside the form, and reaches it through this id.
  const formulario = useId()

  // Merges into the latest state rather than the rendered one, so two changes in one event do not
  // overwrite each other.
  const cambiarPago = (cambios: Partial<PagoEscrito>) => setPago((actual) => ({ ...actual, ...cambios }))
  // After a refund the earlier payments count as none, which also keeps them out of the details
  // that are sent.
  const yaPagado = devuelto ? [] : pagosAnteriores(cuenta)
  const pagadoAntes = sumarPagos(yaPagado)
  // The order matters: discount, club balance, tip and earlier payments must be known before the
  // rest to pay can be. Everything below builds on this result.
  const importes = importesCobro(cuenta, descuento, club.monto, leerImporte(propina), pagadoAntes)
  // A negative rest, say -20, counts as 0 for what is still to collect. The unclamped figure goes
  // to PagadoAntes and to cambioPorDar, where the surplus still matters.
  const porPagar = Math.max(0, importes.porPagar)
  // Fifteen per cent stay fifteen when a dish comes off. What is added brings no tip that nobody has agreed to.
  const [antes, setAntes] = useState({ total: cuenta.totalAmount, base: importes.antesDePropina })
  // State is set during rendering, so React renders again before the children see a tip that
  // belongs to the old base. The comparison with the stored base ends the repetition.
  if (importes.antesDePropina !== antes.base) {
    // Stored on every change of the base, also when the tip stays, so that the next change is
    // measured from the latest amounts and not from older ones.
    setAntes({ total: cuenta.totalAmount, base: importes.antesDePropina })
    // Finds which suggestion the tip came from by comparing the written text. Where 15% is
    // suggested as 30 on 200 and as 15 on 100, a tip of 30 becomes 15 when a dish of 100 comes
    // off. A tip that matches no suggestion gives -1, finds no replacement and stays as typed.
    const lugar = propinasSugeridas(antes.base).findIndex(({ monto }) => escribirPropina(monto) === propina)
    const ahora = propinasSugeridas(importes.antesDePropina)[lugar]
    // Only a lower account total moves the tip. A discount changes the base but not totalAmount,
    // so it leaves the tip alone.
    if (cuenta.totalAmount < antes.total && ahora && propina !== '') setPropina(escribirPropina(ahora.monto))
  }
  // Needs an earlier payment: an account that comes to 0 without one still asks for a way to pay.
  const nadaPorPagar = pagadoAntes > 0 && porPagar === 0
  // Balance is taken only at once and only as far as it reaches; a total that still counted on it would be collected
  // short. Whoever was found before the line went stays: the sale brings him what the dialog has promised.
  if (club.monto > (sinInternet ? 0 : importes.topeClub + 0.009)) {
    // The authorization goes together with the amount, while the customer found stays in club. The
    // margin is below one cent, so a rounding remainder does not drop the balance: with a limit of
    // 50, 50.005 stays and 50.01 goes.
    setClub({ ...club, monto: 0, autorizacion: null })
  }
  // Combines the account, what was typed and what the club found. Its fields are spread into the
  // charge as they are.
  const comprador = quienCompra(cuenta, cliente, club)
  // Names the customer in the offline notice: the name from the club first, then the one of the
  // buyer, then the phone. It stays null without an id, a phone or a membership, so the notice
  // promises nothing to an unknown customer.
  const deQuien =
    comprador.clienteId || comprador.clienteTelefono || club.cliente?.miembro
      ? (club.cliente?.nombre ?? comprador.clienteNombre ?? comprador.clienteTelefono)
      : null

  // Worked out for whatever method is chosen, because the reference, the completeness check, the
  // change and the payment form read it.
  const reparto = repartirPago(pago.partes, porPagar)
  // Earlier payments that cover everything need no new reference, even if a method was picked
  // before.
  const conReferencia = !nadaPorPagar && pideReferencia(pago.metodo, reparto)
  const leido = leerCliente(cliente, club)
  const aMesa = sugierePropina({
    isTakeaway: cuenta.isTakeaway,
    isDelivery: cuenta.orderType === 'delivery',
  })
  // Says only that the money is settled. Tip, reference and customer data are checked apart in
  // falta, so the footer can name what is missing once the payment itself is complete.
  const pagado =
    nadaPorPagar ||
    pagoCompleto(
      pago.metodo,
      porPagar,
      leerImporte(pago.recibido),
      reparto,
      leerImporte(pago.recibidoEnReparto),
    )
  // Blanks alone count as no reference.
  const referencia = pago.referencia.trim()
  // Offline the reference is compulsory wherever one is asked for; with a connection the sale can
  // be finished without it.
  const sinReferencia = sinInternet && conReferencia && referencia === ''
  // One message at a time, in this order: reference, tip, customer. The customer is not checked
  // offline, where his fields are not shown, nor when the account already carries a phone or an
  // id.
  const falta = sinReferencia
    ? 'Falta la referencia del pago'
    : propina !== '' && !esImporte(propina)
      ? 'Revisa la propina'
      : sinInternet || cuenta.customerPhone || cuenta.customerId
        ? null
        : faltaDelCliente(leido)
  // An account paid online skips the checks, since its payment fields are not on screen and nobody
  // could fill them in.
  const completo = cuenta.paidOnline || (pagado && !falta)

  async function cobrar(): Promise<void> {
    // With nothing left to pay, the sale takes the method of the first earlier payment. A null
    // method, where none has been chosen, ends the charge on the next line.
    const method = cuenta.paidOnline ? 'tarjeta' : nadaPorPagar ? (yaPagado[0]?.metodo ?? null) : pago.metodo
    // Checked again here, so that a submit during a running charge or with something missing sends
    // nothing.
    if (!method || !completo || cobrando) return
    // Comes before the first await, so the PIN lookup is already covered by the lock.
    setCobrando(true)
    // An untouched saved discount needs the PIN it was first given with. Once the cashier has
    // decided, only the PIN of the new choice counts, and a removed discount has none.
    const pin = elegido === undefined ? await pinAnterior(cuenta) : elegido?.pin
    // The spread conditions leave a field out instead of sending it empty. A discount that comes
    // to 0 is sent without type or reason, parts go along only for a split payment, and a club
    // amount needs its authorization. An account paid online sends zeros, so no tip or discount is
    // recorded for it here.
    const terminado = await onConfirmPayment(
      cuenta.paidOnline
        ? { method, tips: 0, discountAmount: 0, discountType: null, discountReason: null }
        : {
            method,
            ...(pagadoAntes > 0 && { yaPagado }),
            tips: importes.propina,
            cambio: cambioPorDar(
              nadaPorPagar ? null : pago.metodo,
              importes.porPagar,
              leerImporte(pago.recibido),
              reparto,
              leerImporte(pago.recibidoEnReparto),
            ),
            discountAmount: importes.descuento,
            discountType: importes.descuento > 0 ? (descuento?.type ?? null) : null,
            discountReason: importes.descuento > 0 ? (descuento?.reason ?? null) : null,
            ...(conReferencia && referencia && { referencia }),
            ...(method === 'mixto' && { partes: reparto.partes }),
            ...(pin && { discountPin: pin }),
            ...comprador,
            ...(club.monto > 0 &&
              club.autorizacion && { clubMonto: club.monto, clubAutorizacion: club.autorizacion }),
            ...(club.inscribir && { clubInscribir: true as const }),
          },
    )
    // After a refusal the dialog stays with everything entered, and the lock is lifted so that the
    // cashier can look again and retry.
    if (terminado) onCerrar()
    else setCobrando(false)
  }

  // Takes the amounts from the same calculation as the screen, so a bill printed before the charge
  // shows the discount, balance and tip chosen so far.
  function importesCuenta(): ImportesCuenta {
    // For an account paid online descuento is null, so the reason has to come from the account
    // itself.
    const motivo = cuenta.paidOnline ? cuenta.promoDiscountReason : descuento?.reason
    // A reason is printed only beside a discount above 0, and an empty reason becomes null.
    return {
      descuento: importes.descuento,
      motivoDescuento: (importes.descuento > 0 && motivo) || null,
      saldo: importes.club,
      propina: importes.propina,
    }
  }

  return (
    <Dialogo
      abierto
      onCambio={() => !cobrando && onCerrar()}
      titulo={tituloDeCobro(cuenta)}
      descripcion={
        <span className="flex flex-wrap items-center gap-3">
          <span className="font-display text-3xl font-semibold text-foreground tabular-nums">
            {formatearImporte(porPagar)}
          </span>
          {sinInternet && <Insignia tono="alerta">Sin internet</Insignia>}
        </span>
      }
      ancho="grande"
      pie={
        <>
          <div className="flex flex-wrap items-center justify-between gap-x-2 sm:flex-1">
            <RequiereInternet activo={cancelOrderBloqueo !== null} texto={cancelOrderBloqueo ?? ''}>
              <Button
                variant="ghost"
                disabled={cobrando || cancelOrderBloqueo !== null}
                onClick={onCancelOrder}
                className="-ml-4 text-destructive"
              >
                <Ban aria-hidden />
                Cancelar pedido
              </Button>
            </RequiereInternet>
            <BotonCancelar disabled={cobrando} />
          </div>
          {/* What is missing may stand far below, and nothing else would say what the button waits for. */}
          {!cuenta.paidOnline && pagado && falta && (
            <p
              role="status"
              // On a phone the text stands above the buttons, which then stay under the thumb.
              className="self-center text-sm text-pretty text-warning max-sm:order-1 sm:max-w-40"
            >
              {falta}
            </p>
          )}
          <Button
            size="lg"
            variant="brand"
            type="submit"
            form={formulario}
            disabled={!completo || cuenta.itemsCount === 0}
            ocupado={cobrando}
          >
            {cuenta.paidOnline ? 'Cerrar cuenta (ya pagada)' : 'Finalizar Venta'}
          </Button>
        </>
      }
    >
      {/*
        At a desk two columns, the payment on the right. A phone has it on top, where a long order or the tips would else push
        the ways to pay behind the buttons.
      */}
      <div className="grid items-start gap-6 md:grid-cols-2">
        <div className="max-md:contents md:order-last md:grid md:gap-5">
          <form
            id={formulario}
            noValidate
            onSubmit={(evento) => {
              // Without this the browser would submit the form itself and reload the page.
              evento.preventDefault()
              void cobrar()
            }}
            className="grid gap-5 max-md:order-1"
          >
            {aviso}
            {cuenta.paidOnline ? (
              <section className="grid gap-2 rounded-xl border border-success/40 bg-success/8 p-5">
                <h3 className="font-semibold">Pagado en línea (Stripe)</h3>
                <p>Este pedido ya fue pagado por el cliente.</p>
                <p className="font-bold">No cobres nada.</p>
                <p>Solo cierra la cuenta para registrar la entrega y el inventario.</p>
              </section>
            ) : (
              <>
                {otroCobro && (
                  <section
                    role="alert"
                    className="grid gap-2 rounded-xl border border-warning/50 bg-warning/10 p-5"
                  >
                    <h3 className="font-semibold">{otroCobro.titulo}</h3>
                    <p className="text-sm text-pretty">{otroCobro.texto}</p>
                  </section>
                )}
                {pagadoAntes > 0 && (
                  <PagadoAntes
                    cuenta={cuenta}
                    pagado={pagadoAntes}
                    porPagar={importes.porPagar}
                    onDevuelto={() => setDevuelto(true)}
                  />
                )}
                {!nadaPorPagar && (
                  <FormaDePago pago={pago} onCambio={cambiarPago} total={porPagar} reparto={reparto} />
                )}
              </>
            )}
            {!cuenta.paidOnline && conReferencia && (
              <ReferenciaDePago
                transferencia={pago.metodo === 'transferencia'}
                sinInternet={sinInternet}
                valor={pago.referencia}
                onCambio={(escrita) => cambiarPago({ referencia: escrita })}
              />
            )}
          </form>
          {!cuenta.paidOnline && hayClub && (
            <div className="max-md:order-3">
              {sinInternet ? (
                <p
                  title="Necesita internet"
                  className="rounded-xl bg-muted p-4 text-sm text-muted-foreground"
                >
                  {nombreClubLealtad()} y el WhatsApp del cliente necesitan internet.
                  {deQuien && ` La venta queda a nombre de ${deQuien}: lo que gana se suma cuando vuelva.`}
                </p>
              ) : (
                <ClienteCobro
                  telefonoDeCuenta={cuenta.customerPhone}
                  clienteDeCuenta={cuenta.customerId}
                  escrito={cliente}
                  onEscrito={(cambios) => setCliente({ ...cliente, ...cambios })}
                  club={club}
                  onClub={setClub}
                  topeClub={importes.topeClub}
                  conDescuento={importes.descuento > 0.009 || llevaPromocion(cuenta)}
                />
              )}
            </div>
          )}
        </div>

        <div className="max-md:contents md:grid md:gap-5">
          <div className="grid gap-5 max-md:order-2">
            <DatosDeEntrega cuenta={cuenta} />
            <ResumenCobro cuenta={cuenta} anulados={voidedItems} importes={importes} onAnular={onVoidItem}>
              {!sinInternet && cuenta.tableId && !cuenta.isTakeaway && (
                <Button variant="outline" onClick={onTransferTable}>
                  <ArrowLeftRight aria-hidden />
                  Transferir
                </Button>
              )}
              {!sinInternet && cuenta.orderType === 'delivery' && (
                <AsignarRepartidor
                  orderId={cuenta.orderId}
                  currentDriverId={cuenta.driverId}
                  onDriverAssigned={onDriverAssigned}
                />
              )}
            </ResumenCobro>
            {!cuenta.paidOnline && (
              <>
                <DescuentoDeCuenta
                  descuento={descuento}
                  monto={importes.descuento}
                  total={cuenta.totalAmount}
                  sinInternet={sinInternet}
                  onCambio={setElegido}
                />
                <Propina valor={propina} onCambio={setPropina} base={importes.antesDePropina} aMesa={aMesa} />
              </>
            )}
          </div>
          <ImpresionDeCuenta
            importes={importesCuenta()}
            onTermica={onPrintThermal}
            onNavegador={onPrintBrowser}
          />
        </div>
      </div>
    </Dialogo>
  )
}

/** Whose account it is: of two takeaways the amount alone would not tell. */
function tituloDeCobro(cuenta: CuentaAbierta): string {
  const { paidOnline, orderNumber, customerName } = cuenta
  // Missing parts are filtered out before joining, so an account without a folio or customer name
  // gets no stray space or dot. A name made of blanks counts as missing.
  const cual = [nombreDeCuenta(cuenta, 'Orden'), folioCorto(orderNumber)].filter(Boolean).join(' ')
  return `${paidOnline ? 'Cerrar' : 'Cobrar'} ${[cual, customerName?.trim()].filter(Boolean).join(' · ')}`
}

/**
 * Zero or less gives an empty field instead of a written zero. The adjustment of the tip compares
 * texts from this function, so suggestions and state must be written in the same way.
 */
const escribirPropina = (monto: number) => (monto > 0 ? escribirImporte(monto.toFixed(2)) : '')

/**
 * An incomplete number comes before the unanswered question about promotions, so the cashier sees
 * one thing to fix at a time.
 */
function faltaDelCliente({ invalido, faltaPreguntar }: ClienteLeido): string | null {
  if (invalido) return `El celular no tiene ${largoTelefono()} dígitos`
  return faltaPreguntar ? 'Falta preguntarle si quiere promociones' : null
}

/** What the orders carry already begins as a discount that the cashier may change. */
function descuentoGuardado({
  paidOnline,
  promoDiscount,
  promoDiscountReason,
}: CuentaAbierta): DescuentoAplicado | null {
  // Null for an account paid online, whose discount the cashier cannot change: the discount
  // section is not shown for it.
  if (paidOnline || promoDiscount <= 0) return null
  // The saved promotion is already an amount of money, so 25 becomes a fixed discount of 25,
  // whatever percentage it once came from. It carries no PIN; cobrar looks that up when the
  // discount is left untouched.
  return { type: 'fixed', value: promoDiscount, reason: promoDiscountReason ?? 'Promoción' }
}

/** Whether a promotion is on the account: the club gives nothing back on it, and nobody should promise it. */
function llevaPromocion({ orders }: CuentaAbierta): boolean {
  // A single promoted line in one of the orders is enough, and an account without orders has none.
  return orders.some(({ order_items }) => order_items.some(({ promo_id }) => promo_id))
}
