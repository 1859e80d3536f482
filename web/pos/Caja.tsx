/*
 * Runs the till screen: dishes tapped in the catalogue gather in one ticket, the ticket is sent to
 * the kitchen and becomes part of an open account, and the account is charged from there.
 * `prepararEnvio` settles the table and the guests before `enviarACocina` sends. The offline queue
 * is shared by the drawer session and the accounts, and makes both look again when it reports a
 * change. One `abierto` value decides which dialog shows, while the account being charged and the
 * ticket sheet of a phone have states of their own.
 */
import { ShoppingBag } from 'lucide-react'
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { guardarDatosSucursal, leerDatosSucursal } from '@/core/local/datosSucursal.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { useReglasLeidas } from '@/ordering/club/useReglasClub.ts'
import { CajaCerrada } from '@/pos/caja/CajaCerrada.tsx'
import { CobroDeCuenta } from '@/pos/caja/CobroDeCuenta.tsx'
import { ComanderaDeCaja } from '@/pos/caja/ComanderaDeCaja.tsx'
import { MarcoCaja } from '@/pos/caja/MarcoCaja.tsx'
import { useClavesDeCobro } from '@/pos/caja/useClavesDeCobro.ts'
import { useDatosSinInternet } from '@/pos/caja/useDatosSinInternet.ts'
import { useVolverABuscar } from '@/pos/caja/useVolverABuscar.ts'
import { CatalogoProductos, type CatalogoProductosProps } from '@/pos/catalogo/CatalogoProductos.tsx'
import { PiezasEnTicket } from '@/pos/catalogo/MuestraProducto.tsx'
import { contarPiezas } from '@/pos/catalogo/productosPorPiezas.ts'
import { useCatalogo } from '@/pos/catalogo/useCatalogo.ts'
import { useFavoritos } from '@/pos/catalogo/useFavoritos.ts'
import { CambioPorDar } from '@/pos/cobro/CambioPorDar.tsx'
import { tipoPedidoRpc } from '@/pos/cobro/cobroCaja.ts'
import { DialogoDescuento } from '@/pos/cobro/DialogoDescuento.tsx'
import { useColaOffline } from '@/pos/cola/useColaOffline.ts'
import { BarraCuentasAbiertas } from '@/pos/cuentas/BarraCuentasAbiertas.tsx'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { DialogoCuentasPendientes } from '@/pos/cuentas/DialogoCuentasPendientes.tsx'
import { destinoDeRonda } from '@/pos/cuentas/destinoDeRonda.ts'
import { esParaLosQueSeMudaron } from '@/pos/cuentas/esParaLosQueSeMudaron.ts'
import { useCuentasAbiertas } from '@/pos/cuentas/useCuentasAbiertas.ts'
import { DialogoClienteDomicilio } from '@/pos/domicilio/DialogoClienteDomicilio.tsx'
import { DialogoComensales } from '@/pos/mesas/DialogoComensales.tsx'
import { DialogoMesas } from '@/pos/mesas/DialogoMesas.tsx'
import { DialogoAperturaCierre } from '@/pos/sesion/DialogoAperturaCierre.tsx'
import { DialogoRetiro } from '@/pos/sesion/DialogoRetiro.tsx'
import { InsigniaCaja } from '@/pos/sesion/InsigniaCaja.tsx'
import { useSesionCaja } from '@/pos/sesion/useSesionCaja.ts'
import { DialogoSincronizacion } from '@/pos/sincronizacion/DialogoSincronizacion.tsx'
import { IndicadorSincronizacion } from '@/pos/sincronizacion/IndicadorSincronizacion.tsx'
import { useAvisoDeOtros } from '@/pos/sincronizacion/useAvisoDeOtros.ts'
import { useComandasInterrumpidas } from '@/pos/sincronizacion/useComandasInterrumpidas.ts'
import { avisarEnvio } from '@/pos/ticket/avisarEnvio.ts'
import { avisarSinComandera } from '@/pos/ticket/avisarSinComandera.ts'
import { DialogoNotasTicket } from '@/pos/ticket/DialogoNotasTicket.tsx'
import { enviarTicket } from '@/pos/ticket/enviarTicket.ts'
import { agregarProducto, agregarPromocion, conPreciosDeHoy } from '@/pos/ticket/lineasTicket.ts'
import { PanelTicket } from '@/pos/ticket/PanelTicket.tsx'
import { conContenido, ticketVacio, trasEnviar } from '@/pos/ticket/Ticket.ts'
import { totalesTicket } from '@/pos/ticket/totalesTicket.ts'
import { useComandera } from '@/printing/comandera/useComandera.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonCerrar } from '@/ui/BotonCerrar.tsx'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Hoja } from '@/ui/Hoja.tsx'
import { useMovil } from '@/ui/useMovil.ts'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'

/**
 * One value for all of these, so no two can be open together. `mesas` and `mesaDelTicket` open the
 * same dialog and differ in what choosing a table does.
 */
type Abierto =
  | 'sesion'
  | 'retiro'
  | 'sincronizacion'
  /** To look at them, and to find one for the ticket. */
  | 'mesas'
  | 'mesaDelTicket'
  | 'pendientes'
  | 'descuento'
  | 'domicilio'
  | 'comensales'
  | 'notas'

/** The cash register: a ticket, the open accounts, and the drawer that takes their money. */
export default function Caja() {
  const { user } = useAuth()
  const { currentBranchId } = useBranch()
  const { enLinea } = useConexion()
  const movil = useMovil()
  const [ticket, setTicket] = useState(ticketVacio)
  const [abierto, setAbierto] = useState<Abierto | null>(null)
  // Apart from `abierto`, so opening a dialog does not by itself close the sheet.
  const [hojaTicket, setHojaTicket] = useState(false)
  const [enviando, setEnviando] = useState(false)
  // Holds an order id only after a takeaway ticket; sending any other kind clears it.
  const [recienEnviado, setRecienEnviado] = useState<string | null>(null)
  const [enCobro, abrirCuentaParaCobro] = useState<CuentaAbierta | null>(null)
  const [cambio, setCambio] = useState(0)

  // `caja` and `cuentas` are declared further down. This works as long as the queue calls back
  // later and not while the hook itself runs, when reading them would throw.
  const cola = useColaOffline(() => {
    caja.buscar()
    void cuentas.cargarCuentasAbiertas()
  })
  const caja = useSesionCaja(user?.id ?? null, currentBranchId, cola)
  const cuentas = useCuentasAbiertas(currentBranchId, cola)
  const claves = useClavesDeCobro()
  useDatosSinInternet(currentBranchId)
  // Read before somebody charges: coming late, the club's box would push the amounts away from under the finger.
  useReglasLeidas()
  const { categorias, productos, cargando: leyendoMenu } = useCatalogo(currentBranchId)
  // A set, so that the ticket can look up each line's product without walking the whole menu.
  const enMenu = useMemo(() => new Set(productos.map(({ id }) => id)), [productos])
  // A ticket begun before the menu arrived or changed has its lines passed through
  // `conPreciosDeHoy` against the new products. Working on `actual` keeps dishes that were tapped
  // in the meantime.
  useEffect(() => {
    setTicket((actual) => conContenido(actual, { lineas: conPreciosDeHoy(actual.lineas, productos) }))
  }, [productos])
  const favoritos = useFavoritos(currentBranchId)
  const { usaComandera } = useComandera(currentBranchId)
  // Null both while the drawer is being looked for and when there is none, so it cannot tell the
  // two apart.
  const sesion = caja.estado.fase === 'abierta' ? caja.estado.sesion : null
  // True only once the search has ended without a drawer. Using a missing `sesion` instead would
  // cover the screen and ask to open one at every start.
  const sinCaja = caja.estado.fase === 'cerrada'
  const { menu, alTerminar } = useVolverABuscar(enCobro !== null || sinCaja)
  const cerrarDialogo = () => setAbierto(null)
  // Builds on the latest ticket and not on the one of this render, so a change that comes after an
  // await does not undo what was tapped since.
  const cambiar = (cambios: Parameters<typeof conContenido>[1]) =>
    setTicket((actual) => conContenido(actual, cambios))
  // Takes the delivery charge from the branch data kept on this device; without data or without a
  // charge it becomes 0.
  async function cobrarEnvio(): Promise<void> {
    const datos = await leerDatosSucursal(currentBranchId ?? '')
    cambiar({ envio: datos?.delivery_fee ?? 0 })
  }

  // The same functions at every render: drawing the whole menu again would make each tap wait.
  const alElegirProducto = useCallback<CatalogoProductosProps['onProducto']>((producto, proteina, armado) => {
    // Adding to `actual` is what allows the empty dependency list: with `ticket` from the outer
    // scope, each tap would start from the ticket of the first render.
    setTicket((actual) =>
      conContenido(actual, { lineas: agregarProducto(actual.lineas, producto, proteina, armado) }),
    )
  }, [])
  const alElegirPromocion = useCallback<CatalogoProductosProps['onPromocion']>((...elegida) => {
    setTicket((actual) => conContenido(actual, { lineas: agregarPromocion(actual.lineas, ...elegida) }))
  }, [])

  useAvisoDeOtros(cola.gestor)
  useComandasInterrumpidas(cola.gestor)

  /** Whoever has just counted his drawer goes home: the next one opens his with the button that stands there. */
  const contada = useRef(false)
  // Where no drawer is open, the dialog asks to open one. It goes when one is found after all: nobody asked to count
  // it.
  useEffect(() => {
    setAbierto((dialogo) => {
      if (sinCaja && !contada.current) return 'sesion'
      // Only the drawer dialog is closed from here; any other that stands open stays.
      return dialogo === 'sesion' ? null : dialogo
    })
  }, [sinCaja])

  // Decides where the ticket goes before anything is sent. Takeaway and delivery pass straight on
  // to `enviarACocina`; a table must first be chosen, still have the account the ticket was meant
  // for, and, if it has none, be given its number of guests.
  async function prepararEnvio(): Promise<void> {
    setHojaTicket(false)
    if (ticket.lineas.length === 0 || enviando) return
    if (ticket.modo === 'comedor') {
      if (!ticket.mesa) {
        avisar.alerta('Elige la mesa', { descripcion: 'Selecciona la mesa antes de enviar a cocina.' })
        setAbierto('mesaDelTicket')
        return
      }
      // `vistos` are the orders the table had when it was picked. Set against what is open now,
      // they show whether that account has gone since.
      const { id, numero, pedidos: vistos = [] } = ticket.mesa
      let abiertas = cuentas.cuentas
      if (cuentas.cargando) {
        // Before the first load every table would pass for free. The button waits meanwhile: pressed again, it would
        // send the ticket twice.
        setEnviando(true)
        abiertas = await cuentas.cargarCuentasAbiertas()
        // Freed before the questions below, since some of them end without sending, and an
        // `enviando` left true would turn away every later attempt.
        setEnviando(false)
      }
      // A takeaway account can carry the same table id and does not count as the table's own.
      const deLaMesa = abiertas.find(({ tableId, isTakeaway }) => tableId === id && !isTakeaway)?.orders ?? []
      const destino = destinoDeRonda({
        mesaId: id,
        vistos,
        idsNuevos: cola.gestor?.cola.mapa ?? {},
        pedidos: abiertas.flatMap(({ orders }) => orders),
        deLaMesa,
        avisado: false,
      })
      if (destino.tipo === 'cerrado') {
        // Asked only when the account moved to another table. If the ticket is for those guests,
        // it follows them and the question below is skipped.
        const mesa = destino.mudado && (await esParaLosQueSeMudaron(destino.mudado))
        if (mesa) {
          const aLaOtra = conContenido(ticket, { mesa })
          setTicket(aLaOtra)
          // The new ticket is handed over directly, because `ticket` in this run is still the old
          // one with the old table until the next render.
          return enviarACocina(null, aLaOtra)
        }
        const seguro = await confirmar({
          titulo: `La cuenta de la Mesa ${numero} ya no está ahí`,
          texto: destino.conOtraCuenta
            ? 'En la mesa hay otra cuenta. ¿Este ticket es para ella?'
            : 'La mesa está libre. ¿Abres una cuenta nueva con este ticket?',
          accion: destino.conOtraCuenta ? 'Agregar a esa cuenta' : 'Abrir cuenta nueva',
          regreso: 'No enviar',
        })
        // A refusal leaves the ticket as it was, table included.
        if (!seguro) return
      }
      // The first round of a table needs the number of guests, so this run ends here and the
      // dialog's `onConfirm` carries on with the sending.
      if (deLaMesa.length === 0) {
        setAbierto('comensales')
        return
      }
    }
    // Null because nobody was asked: the ticket joins an open account or belongs to no table.
    void enviarACocina(null)
  }

  // Sends one ticket and tidies up after it. `enviado` stays the same through all the awaits,
  // while the ticket on the screen may already be changing.
  async function enviarACocina(comensales: number | null, enviado = ticket): Promise<void> {
    if (enviando || !currentBranchId) return
    // Nothing is sent without an address. Confirming the customer in the dialog does not send
    // either: the button has to be pressed again.
    if (enviado.modo === 'delivery' && !enviado.cliente?.address) {
      avisar.alerta('Falta la dirección', {
        descripcion: 'Busca al cliente y elige la dirección del domicilio.',
      })
      setAbierto('domicilio')
      return
    }
    setEnviando(true)
    // False outside `comedor`, which matches no table id, so no notes of earlier rounds are passed
    // along then.
    const mesa = enviado.modo === 'comedor' && enviado.mesa?.id
    const resultado = await enviarTicket(
      enviado,
      comensales,
      { branchId: currentBranchId, gestor: cola.gestor, usuario: user },
      cuentas.cuentas
        .filter(({ tableId, isTakeaway }) => tableId === mesa && !isTakeaway)
        .flatMap(({ orders }) => orders.map(({ notes }) => notes)),
    )
    avisarEnvio(resultado)
    // With any other outcome the ticket stays on the screen and can be sent again.
    if (resultado.tipo === 'creado' || resultado.tipo === 'guardado') {
      // Gets both the sent ticket and the present one, as dishes can be added while the request is
      // under way.
      setTicket((actual) => trasEnviar(enviado, actual))
      // Who takes it away pays now; a table pays when it leaves.
      setRecienEnviado(enviado.modo === 'para_llevar' ? resultado.orderId : null)
    }
    // Not awaited, so this notice does not hold up the next customer.
    if (resultado.tipo === 'creado') void avisarSinComandera(currentBranchId, usaComandera)
    // The queue knows of the order already: the next customer does not wait until a slow line tells of it, too.
    await cuentas.recalcular()
    // Comes after `recalcular`, so that a further round for the same table is weighed against
    // accounts that have been worked out again.
    setEnviando(false)
    // Also runs after a failed attempt, in the background; only a ticket that was merely stored
    // skips it.
    if (resultado.tipo !== 'guardado') void cuentas.cargarCuentasAbiertas()
  }

  async function limpiarTicket(): Promise<void> {
    const seguro = await confirmar({
      titulo: 'Limpiar Ticket',
      texto: '¿Estás seguro de que deseas borrar todos los productos del ticket actual?',
      accion: 'Borrar Todo',
      destructiva: true,
    })
    // The mode and the delivery charge are carried over; the rest begins anew.
    if (seguro) setTicket({ ...ticketVacio(ticket.modo), envio: ticket.envio })
  }

  // A chosen customer counts as begun even without dishes, whereas a table alone can be left
  // without a question.
  const empezado = ticket.lineas.length > 0 || ticket.cliente !== null
  usePreguntarPorCambios(empezado, {
    preguntar: () =>
      confirmar({
        titulo: '¿Salir de la caja?',
        texto: 'El ticket no se ha enviado: se pierde.',
        accion: 'Salir',
        regreso: 'Seguir aquí',
        destructiva: true,
      }),
  })

  // The parts below do not change with the ticket, so they are not drawn with every tap on a dish.
  const { pendientes, rechazados } = cola
  // While the drawer is being looked for, `sesion` is null as well. The badge waits, or it would
  // show a missing drawer for a moment.
  const buscandoCaja = caja.estado.fase === 'buscando'
  const acciones = useMemo(
    () => (
      <>
        <ComanderaDeCaja branchId={currentBranchId} />
        <IndicadorSincronizacion
          pendientes={pendientes}
          porResolver={rechazados}
          enLinea={enLinea}
          onClick={() => setAbierto('sincronizacion')}
        />
        {sesion && (
          <Button variant="outline" onClick={() => setAbierto('retiro')} className="max-md:px-3">
            Retiro
          </Button>
        )}
        {!buscandoCaja && <InsigniaCaja session={sesion} onOpenModal={() => setAbierto('sesion')} />}
      </>
    ),
    [currentBranchId, pendientes, rechazados, enLinea, sesion, buscandoCaja],
  )
  const { cuentas: abiertas, cargando: leyendoCuentas } = cuentas
  // The state setters used inside keep their identity between renders, so they need no place in
  // the dependency list.
  const barraCuentas = useMemo(
    () => (
      <BarraCuentasAbiertas
        cuentas={abiertas}
        cargando={leyendoCuentas}
        recienEnviado={recienEnviado}
        onCobrar={abrirCuentaParaCobro}
        onTodas={() => setAbierto('pendientes')}
        onMesas={() => setAbierto('mesas')}
      />
    ),
    [abiertas, leyendoCuentas, recienEnviado],
  )

  // Shown in one of two places: above the ticket button on a phone, inside the ticket panel
  // elsewhere.
  const cambioPorDar = cambio > 0 && <CambioPorDar monto={cambio} onSeguir={() => setCambio(0)} />
  // A function, since the panel stands beside the menu on wide screens and inside the sheet on a
  // phone, where it also gets a button to close it.
  const panel = (cierre?: ReactNode) => (
    <PanelTicket
      ticket={ticket}
      enMenu={enMenu}
      enviando={enviando}
      onCambio={cambiar}
      onEnviar={() => void prepararEnvio()}
      onAbrir={setAbierto}
      onLimpiar={() => void limpiarTicket()}
      cierre={cierre}
      aviso={!movil && cambioPorDar}
    />
  )
  // `porPagar` is what the phone's button shows; `subtotal` goes to the discount dialog as the
  // amount to discount from.
  const { subtotal, porPagar } = totalesTicket(ticket.lineas, ticket.descuento, ticket.envio)
  // Counts pieces and not lines: one line of 2 and one of 3 show as `Ticket (5)`.
  const piezas = ticket.lineas.reduce((suma, { quantity }) => suma + quantity, 0)
  const piezasPorProducto = useMemo(() => contarPiezas(ticket.lineas), [ticket.lineas])

  return (
    <MarcoCaja acciones={acciones}>
      {/* Without an open drawer something covers all this, but keys would still reach it. */}
      <div inert={sinCaja} className="contents">
        {barraCuentas}
        <div className="flex min-h-0 flex-1">
          {!movil && <div className="flex w-1/3 max-w-110 min-w-75 border-r">{panel()}</div>}
          <div ref={menu} className="contents">
            <PiezasEnTicket value={piezasPorProducto}>
              <CatalogoProductos
                categorias={categorias}
                productos={productos}
                cargando={leyendoMenu}
                modo={tipoPedidoRpc(ticket.modo)}
                favoritos={favoritos}
                onProducto={alElegirProducto}
                onPromocion={alElegirPromocion}
              />
            </PiezasEnTicket>
          </div>
        </div>
        {movil && (
          <div className="grid gap-3 border-t bg-card p-3 pb-[max(0.75rem,env(safe-area-inset-bottom))]">
            {cambioPorDar}
            <Button
              variant="brand"
              size="lg"
              className="w-full justify-between"
              onClick={() => setHojaTicket(true)}
            >
              <span className="flex items-center gap-2">
                <ShoppingBag aria-hidden />
                Ticket{piezas > 0 && ` (${piezas})`}
              </span>
              <span className="tabular-nums">{formatearImporte(porPagar)}</span>
            </Button>
          </div>
        )}
      </div>
      {movil && (
        <Hoja
          abierta={hojaTicket}
          onCambio={setHojaTicket}
          titulo="Ticket"
          lado="abajo"
          className="h-[88dvh]"
        >
          {panel(<BotonCerrar className="static shrink-0" />)}
        </Hoja>
      )}
      {sinCaja && <CajaCerrada onAbrir={() => setAbierto('sesion')} />}

      <DialogoAperturaCierre
        abierto={abierto === 'sesion'}
        onCerrar={cerrarDialogo}
        currentSession={sesion}
        onSessionChange={(nueva) => {
          // Set before the session changes, because the effect on `sinCaja` reads it. After a
          // count `nueva` is null and this turns true, so the dialog closes instead of asking at
          // once for a new drawer; opening one turns it false again.
          contada.current = !nueva
          if (nueva) alTerminar()
          caja.cambiar(nueva)
        }}
        sinInternet={!enLinea}
        gestor={cola.gestor}
        bloqueoCierre={bloqueoCierre(cola.pendientes, cola.rechazados)}
      />
      {sesion && (
        <DialogoRetiro
          abierto={abierto === 'retiro'}
          onCerrar={cerrarDialogo}
          session={sesion}
          sinInternet={!enLinea || Boolean(sesion.local)}
          gestor={cola.gestor}
          onWithdrawalComplete={caja.buscar}
        />
      )}
      <DialogoSincronizacion
        abierto={abierto === 'sincronizacion'}
        onCerrar={cerrarDialogo}
        cola={cola}
        enLinea={enLinea}
      />
      <DialogoMesas
        abierto={abierto === 'mesas' || abierto === 'mesaDelTicket'}
        onCerrar={cerrarDialogo}
        pendingAccounts={cuentas.cuentas}
        onSelectTable={(mesa) => {
          // Null for a free table, which then gives an empty list of orders.
          const cuenta = cuentas.cuentas.find(({ tableId }) => tableId === mesa.id) ?? null
          // Whoever only looks at a table's bill goes on with the customer at the counter.
          const pedidos = cuenta?.orders.map((pedido) => pedido.id) ?? []
          // A free table always goes to the ticket. An occupied one does so only when the table
          // was being chosen for the ticket; picked from the overview, its account opens and the
          // ticket keeps its mode. The order ids stored here are the `vistos` that `prepararEnvio`
          // compares later.
          if (abierto === 'mesaDelTicket' || !cuenta) cambiar({ mesa: { ...mesa, pedidos }, modo: 'comedor' })
          // With a free table this passes null, so no account is left open for charging.
          abrirCuentaParaCobro(cuenta)
          // On a phone the ticket made way for the tables, and is what one goes on with.
          setHojaTicket(movil && !cuenta && ticket.lineas.length > 0)
        }}
      />
      <DialogoCuentasPendientes
        abierto={abierto === 'pendientes'}
        onCerrar={cerrarDialogo}
        pendingAccounts={cuentas.cuentas}
        onSelectAccount={abrirCuentaParaCobro}
        onDriverAssigned={() => void cuentas.cargarCuentasAbiertas()}
      />
      <DialogoDescuento
        abierto={abierto === 'descuento'}
        onCerrar={cerrarDialogo}
        onApply={(descuento) => cambiar({ descuento })}
        currentTotal={subtotal}
        sinInternet={!enLinea}
      />
      <DialogoClienteDomicilio
        abierto={abierto === 'domicilio'}
        onCerrar={cerrarDialogo}
        sinInternet={!enLinea}
        onConfirm={(cliente) => {
          cambiar({ cliente, modo: 'delivery' })
          // Runs twice: now with the charge already on the device, so the total is right away a
          // usable one, and again below once the branch data has been stored anew.
          void cobrarEnvio()
          // The order will ask what the branch asks now.
          void guardarDatosSucursal(currentBranchId ?? '').then(cobrarEnvio)
          cerrarDialogo()
        }}
      />
      <DialogoComensales
        abierto={abierto === 'comensales'}
        mesa={ticket.mesa?.numero ?? null}
        onCerrar={cerrarDialogo}
        onConfirm={(comensales) => {
          cerrarDialogo()
          // Carries on where `prepararEnvio` stopped, with the guests who open this account.
          void enviarACocina(comensales)
        }}
      />
      {abierto === 'notas' && (
        <DialogoNotasTicket
          notas={ticket.notas}
          onCambio={(notas) => cambiar({ notas })}
          onCerrar={cerrarDialogo}
        />
      )}
      {enCobro && (
        <CobroDeCuenta
          cuenta={enCobro}
          onCuenta={abrirCuentaParaCobro}
          sesion={sesion}
          cola={cola}
          cuentas={cuentas}
          claves={claves}
          onCobrada={(porDar) => {
            alTerminar()
            // 0 shows nothing. A larger amount stays on the screen until it is dismissed or the
            // next charge replaces it.
            setCambio(porDar)
          }}
        />
      )}
    </MarcoCaja>
  )
}

/**
 * Gives the reason why the drawer cannot be closed yet, or null when nothing waits. With 2 pending
 * and 1 rejected it says 3 operations, `(1 por resolver)`; without rejected ones the bracket is
 * left out.
 */
function bloqueoCierre(pendientes: number, rechazados: number): string | null {
  const total = pendientes + rechazados
  if (total === 0) return null
  const detalle = rechazados > 0 ? ` (${rechazados} por resolver)` : ''
  return `Hay ${total} operación(es) sin sincronizar${detalle}. Sincroniza o resuelve antes de cerrar.`
}
