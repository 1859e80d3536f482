/*
 * Lets a waiter gather dishes into a round, kept in local state, and send it to a new or an open
 * order. Taps on the menu change the round; the summary, the totals and the question on leaving
 * are derived from it. Sending first settles which order the round belongs to, may stop to ask
 * something, and closes the screen only when the round was taken. The outer component keeps what
 * outlives a round, and the inner one is replaced at each closing.
 */
import { ClipboardList, ReceiptText, WifiOff, X } from 'lucide-react'
import { Activity, useCallback, useMemo, useRef, useState } from 'react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import { PARA_LLEVAR } from '@/core/pedidos/tiposDePedido.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import type { PiezaArmada } from '@/menu/armado/Armado.ts'
import type { ProductoCatalogo, Proteina } from '@/pos/catalogo/ProductoCatalogo.ts'
import { nuevaClave } from '@/pos/cobro/cobroCaja.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { pedidosAbiertosDeMesa } from '@/pos/cuentaDigital/cuentaDigital.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { destinoDeRonda } from '@/pos/cuentas/destinoDeRonda.ts'
import { esParaLosQueSeMudaron } from '@/pos/cuentas/esParaLosQueSeMudaron.ts'
import { DialogoComensales } from '@/pos/mesas/DialogoComensales.tsx'
import { DialogoArmado } from '@/pos/promocion/DialogoArmado.tsx'
import { SelectorPromocion } from '@/pos/promocion/SelectorPromocion.tsx'
import { avisarSinComandera } from '@/pos/ticket/avisarSinComandera.ts'
import { useComandera } from '@/printing/comandera/useComandera.ts'
import { DialogoProteinaNota } from '@/service/comanda/DialogoProteinaNota.tsx'
import { enviarRonda } from '@/service/comanda/enviarRonda.ts'
import { piezasRonda, totalRonda } from '@/service/comanda/LineaComanda.ts'
import { MenuComanda } from '@/service/comanda/MenuComanda.tsx'
import { ResumenRonda } from '@/service/comanda/ResumenRonda.tsx'
import {
  agregarALaRonda,
  agregarPromocionALaRonda,
  piezasPorProducto,
  quitarUno,
  type Ronda,
} from '@/service/comanda/ronda.ts'
import { type MenuDeComanda, useMenuDeComanda } from '@/service/comanda/useMenuDeComanda.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { CapaCompleta } from '@/ui/CapaCompleta.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { useMovil } from '@/ui/useMovil.ts'
import { usePreguntarAlRecargar } from '@/ui/usePreguntarAlRecargar.ts'

const VIBRACION_MS = 12

interface ComandaMesaProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  /** The table that orders; null for an order that leaves the restaurant. */
  readonly table: Mesa | null
  /** What was open for these guests when the waiter began: one of these orders may go, and they stay. */
  readonly vistos: readonly string[]
  /** The branch's open orders, with what this device has still to send. */
  readonly pedidos: readonly PedidoAbierto[]
  /**
   * Without it no new ids are known, and the destination is worked out from an empty map.
   */
  readonly gestor: GestorSincronizacion | null
  readonly onOrderCreated: () => void
  /**
   * Leaving it out hides the button that shows the bill; with it, the button still waits until
   * something has been ordered.
   */
  readonly onMostrarCuenta?: () => void
}

/** Where a waiter composes a round and sends it to the kitchen. The menu is ready before anybody opens it. */
export function ComandaMesa({ abierto, onCerrar, ...resto }: ComandaMesaProps) {
  // Read out here, above the keyed component, so that replacing that one after a round does not
  // drop the menu.
  const { currentBranchId } = useBranch()
  const menu = useMenuDeComanda(currentBranchId, abierto)
  const { usaComandera } = useComandera(currentBranchId)
  const [vez, setVez] = useState(0)
  return (
    // Drawn in a quiet moment and only shown when it opens. Each opening gets a new one, which knows nothing of the
    // round before.
    <Activity mode={abierto ? 'visible' : 'hidden'}>
      <Componiendo
        key={vez}
        abierta={abierto}
        menu={menu}
        usaComandera={usaComandera}
        onCerrar={() => {
          // Activity keeps the state of what it hides, so closing alone would bring the old round
          // back. The new key discards it together with the guest count, the open dialog and the
          // sending key.
          setVez(vez + 1)
          onCerrar()
        }}
        {...resto}
      />
    </Activity>
  )
}

/**
 * A single value for whatever lies on top, so two dialogs cannot be open at once. The two that
 * concern a dish carry it with them.
 */
type Encima =
  | { readonly tipo: 'nota' | 'armado'; readonly producto: ProductoCatalogo }
  | { readonly tipo: 'promociones' | 'comensales' }

function Componiendo({
  abierta,
  menu,
  usaComandera,
  onCerrar,
  table,
  vistos,
  pedidos,
  gestor,
  onOrderCreated,
  onMostrarCuenta,
}: Omit<ComandaMesaProps, 'abierto' | 'onCerrar'> & {
  /**
   * This component is mounted while hidden too, so it has to be told whether it is on show.
   */
  readonly abierta: boolean
  readonly menu: MenuDeComanda
  readonly usaComandera: boolean
  readonly onCerrar: () => void
}) {
  const { user } = useAuth()
  const { currentBranchId } = useBranch()
  const { enLinea } = useConexion()
  const movil = useMovil()
  // The identity of this array counts as well as its content: the piece counts are memoized on it,
  // and useClaveDeRonda takes another array for another round.
  const [ronda, setRonda] = useState<Ronda>([])
  /** On a phone, what the summary was opened for. */
  const [enResumen, setEnResumen] = useState<'ronda' | 'yaPedido' | null>(null)
  const [encima, setEncima] = useState<Encima | null>(null)
  const [comensales, setComensales] = useState<number | null>(null)
  // While true, a second send and closing are both ignored, and the menu is inert, so the round
  // cannot change from there under a request on its way.
  const [enviando, setEnviando] = useState(false)
  /** The waiter has read that the order for which this round was composed is closed. */
  const [avisado, setAvisado] = useState(false)
  const claveDe = useClaveDeRonda()

  const piezas = useMemo(() => piezasPorProducto(ronda), [ronda])
  // The ids of the dishes the menu can find now, for the summary to check the round's lines
  // against.
  const enMenu = useMemo(() => new Set(menu.buscables.map(({ producto }) => producto.id)), [menu.buscables])
  // Stays empty for an order without a table, even if other such orders are open.
  const deLaMesa = table ? pedidosAbiertosDeMesa(pedidos, table.id) : []
  const destino = destinoDeRonda({
    mesaId: table?.id ?? null,
    vistos,
    idsNuevos: gestor?.cola.mapa ?? {},
    pedidos,
    deLaMesa,
    avisado,
  })
  // Null both for a new order and for one that was closed; enviar tells those two apart by
  // destino.tipo.
  const pedido = destino.tipo === 'pedido' ? destino.pedido : null
  // At a table, the dishes of all its open orders count as ordered, not just those of the order
  // that takes the round; without a table, only that order's own. flatMap makes a new array, so
  // the sort, oldest first, leaves the props untouched.
  const yaPedido = (table && pedido ? deLaMesa : pedido ? [pedido] : [])
    .flatMap(({ order_items }) => order_items)
    .sort((uno, otro) => Date.parse(uno.created_at) - Date.parse(otro.created_at))
  const cuantos = piezasRonda(ronda)
  // Reloading would lose the round, which lives only in this component's state.
  usePreguntarAlRecargar(cuantos > 0)

  // The same functions at every render: drawing the menu anew would make each tap wait.
  const agregar = useCallback(
    (
      producto: ProductoCatalogo,
      proteina: Proteina | null,
      nota: string,
      piezas?: readonly PiezaArmada[],
    ) => {
      // The updater form works on the latest round, so quick taps add up and the callback needs no
      // dependencies.
      setRonda((actual) => agregarALaRonda(actual, producto, proteina, nota, piezas))
      setEncima(null)
      // Some browsers have no vibrate, hence the optional call.
      navigator.vibrate?.(VIBRACION_MS)
    },
    [],
  )
  // Opens the dialog that fits the dish. A dish put together by choice is refused without a
  // connection; any other can still get its note offline. The identity changes only with the
  // connection, and elegir changes along with it.
  const detallar = useCallback(
    (producto: ProductoCatalogo) => {
      if (!producto.se_arma) {
        setEncima({ tipo: 'nota', producto })
      } else if (enLinea) {
        setEncima({ tipo: 'armado', producto })
      } else {
        avisar.error('Necesita internet', {
          descripcion: 'Lo que se arma a elección necesita internet.',
        })
      }
    },
    [enLinea],
  )
  const elegir = useCallback(
    (producto: ProductoCatalogo) => {
      // No protein adds the dish with null, a single one is taken without asking, and from two on
      // the dialog opens, because otras is then not empty. A dish to be put together goes to its
      // dialog in any case.
      const [primera, ...otras] = producto.proteins ?? []
      if (producto.se_arma || otras.length > 0) detallar(producto)
      else agregar(producto, primera ?? null, '')
    },
    [agregar, detallar],
  )
  const quitar = useCallback(({ id }: ProductoCatalogo) => setRonda((actual) => quitarUno(actual, id)), [])

  // The guest count can be passed in, because the dialog that asks for it calls this before the
  // new state has been drawn. The summary calls it without one and gets the stored count.
  async function enviar(elegidos = comensales): Promise<void> {
    if (!user || !currentBranchId || enviando || ronda.length === 0) return
    // Set only if the order is closed for this table but its guests went on elsewhere; the waiter
    // is then asked whether the round is for them.
    const mudado = destino.tipo === 'cerrado' ? destino.mudado : null
    const otraMesa = mudado && (await esParaLosQueSeMudaron(mudado))
    // Nothing is sent at this try. The round stays on the screen, and avisado goes into
    // destinoDeRonda at the next render, so that another press is judged knowing that the waiter
    // was told.
    if (destino.tipo === 'cerrado' && !otraMesa) {
      setAvisado(true)
      avisar.error(mudado ? 'La cuenta está en otra mesa' : 'La cuenta ya se cerró', {
        descripcion: destino.conOtraCuenta
          ? 'En la mesa hay otra cuenta. Si es para ella, abre la mesa de nuevo.'
          : 'Envía otra vez para abrir una cuenta nueva.',
      })
      return
    }
    // Guests are counted only for the first order of a table: not if an order takes the round, not
    // if it follows guests who moved, and not if the table has another open order. The dialog
    // resumes the sending with its answer.
    if (table && !pedido && !otraMesa && deLaMesa.length === 0 && elegidos === null) {
      setEncima({ tipo: 'comensales' })
      return
    }
    setEnviando(true)
    // If the round follows guests to another table, that table and their order replace the ones on
    // screen, and the notes are left out because they belong to the orders of this table. The
    // order's id also goes into the key, so that a round meant for another order is not taken for
    // a repetition.
    const resultado = await enviarRonda(
      ronda,
      {
        mesa: otraMesa ? { id: otraMesa.id, table_number: otraMesa.numero } : table,
        pedido: pedido ?? mudado,
        notasDeMesa: otraMesa ? [] : deLaMesa.map(({ notes }) => notes),
        comensales: elegidos,
      },
      claveDe(ronda, (pedido ?? mudado)?.id ?? null),
      { branchId: currentBranchId, gestor, usuario: user },
    )
    setEnviando(false)
    // Called after a refusal too: the order may have been charged at the till, which is then known for the next try.
    onOrderCreated()
    // The order was closed in the meantime, which counts as told, just as when it is noticed
    // before sending.
    if (resultado === 'cerrada') setAvisado(true)
    // Both refusals keep the screen open with the round intact, so that it can be sent again
    // without composing it anew.
    if (resultado === 'cerrada' || resultado === 'fallida') return
    // Not awaited, so the screen closes without waiting for this notice.
    if (resultado === 'creada') void avisarSinComandera(currentBranchId, usaComandera)
    // Goes straight to the parent's closing, past pedirCierre, which would ask whether to discard
    // a round that has just been sent.
    onCerrar()
  }

  // Leaves one level at a time: first whatever lies on top, then the summary on a phone, and only
  // then the whole screen. The question comes last, so it appears only when dishes would really be
  // lost.
  async function pedirCierre(): Promise<void> {
    if (enviando) return
    if (encima) {
      setEncima(null)
      return
    }
    if (movil && enResumen) {
      setEnResumen(null)
      return
    }
    if (cuantos > 0) {
      const seguro = await confirmar({
        titulo: '¿Descartar la comanda?',
        texto: `Hay ${cuantos} ${cuantos === 1 ? 'platillo' : 'platillos'} sin enviar a cocina. Si sales, se pierden.`,
        accion: 'Descartar',
        regreso: 'Seguir pidiendo',
        destructiva: true,
      })
      if (!seguro) return
    }
    onCerrar()
  }

  // Two bags may wait for an Ana: whoever adds a dish sees to which.
  const titulo = table
    ? `Mesa ${table.table_number}`
    : [PARA_LLEVAR, folioCorto(pedido?.order_number)].filter(Boolean).join(' ')

  // Built once and placed in one of two spots: beside the menu on a wide screen, or instead of it
  // on a phone, where it also gets a way back to the menu.
  const resumen = (
    <ResumenRonda
      ronda={ronda}
      enMenu={enMenu}
      yaPedido={yaPedido}
      esAdicional={destino.tipo !== 'nuevo'}
      enviando={enviando}
      desdeRonda={enResumen === 'ronda'}
      onRonda={setRonda}
      onEnviar={() => void enviar()}
      {...(movil && { onAgregarMas: () => setEnResumen(null) })}
    />
  )

  return (
    <CapaCompleta etiqueta={titulo} onCerrar={() => void pedirCierre()}>
      <header
        // Set only while it is open: drawn in advance, it must not silence the page's own notice.
        data-avisa-sin-red={abierta || undefined}
        className="flex min-h-14 shrink-0 items-center gap-1.5 border-b bg-card pr-1 pl-4 sm:gap-2"
      >
        <h2 className="shrink-0 text-lg font-semibold tabular-nums">{titulo}</h2>
        {!enLinea && (
          <Insignia
            tono="alerta"
            title="Se guarda en este equipo y se sube sola cuando vuelva el internet"
            className="max-sm:bg-transparent max-sm:px-0 max-sm:[&_svg]:size-4"
          >
            <WifiOff aria-hidden />
            <span className="max-sm:sr-only">Sin internet</span>
          </Insignia>
        )}
        <span className="flex-1" />
        {yaPedido.length > 0 && (
          <Button
            variant="secondary"
            size="sm"
            className="min-w-0 shrink rounded-full tabular-nums max-sm:px-2.5 pointer-coarse:h-11"
            onClick={() => setEnResumen('yaPedido')}
          >
            <ClipboardList aria-hidden className="max-sm:hidden" />
            <span className="truncate">
              {yaPedido.length === 1 ? '1 ya pedido' : `${yaPedido.length} ya pedidos`}
            </span>
          </Button>
        )}
        {onMostrarCuenta && yaPedido.length > 0 && (
          <Button
            variant="outline"
            title="Enseñar la cuenta al cliente en esta pantalla"
            className="max-sm:w-11 max-sm:px-0"
            onClick={onMostrarCuenta}
          >
            <ReceiptText aria-hidden />
            <span className="max-sm:sr-only">Mostrar cuenta</span>
          </Button>
        )}
        <BotonIcono
          icono={X}
          etiqueta="Cerrar"
          className="text-muted-foreground"
          onClick={() => void pedirCierre()}
        />
      </header>
      <div className="flex min-h-0 flex-1">
        <div inert={enviando} className={movil && enResumen ? 'hidden' : 'flex min-w-0 flex-1 flex-col'}>
          <MenuComanda
            menu={menu}
            piezas={piezas}
            sinInternet={!enLinea}
            onElegir={elegir}
            onQuitar={quitar}
            onNota={detallar}
            onPromociones={() => setEncima({ tipo: 'promociones' })}
          />
          {movil && (
            <div className="border-t bg-card p-3 pb-[max(0.75rem,env(safe-area-inset-bottom))]">
              <Button
                variant={cuantos > 0 ? 'brand' : 'secondary'}
                size="lg"
                className="w-full justify-between px-4"
                onClick={() => setEnResumen('ronda')}
              >
                <span>Ver Pedido ({cuantos})</span>
                <span className="tabular-nums">{formatearImporte(totalRonda(ronda))}</span>
              </Button>
            </div>
          )}
        </div>
        {movil ? (
          enResumen && resumen
        ) : (
          <div className="flex w-2/5 min-w-88 max-w-110 border-l">{resumen}</div>
        )}
      </div>

      {encima?.tipo === 'nota' && (
        <DialogoProteinaNota
          producto={encima.producto}
          onAgregar={(proteina, nota) => agregar(encima.producto, proteina, nota)}
          onCerrar={() => setEncima(null)}
        />
      )}
      <DialogoArmado
        producto={encima?.tipo === 'armado' ? encima.producto : null}
        onCerrar={() => setEncima(null)}
        onConfirmar={({ texto, piezas }) =>
          encima?.tipo === 'armado' && agregar(encima.producto, null, texto, piezas)
        }
      />
      <SelectorPromocion
        abierto={encima?.tipo === 'promociones'}
        onCerrar={() => setEncima(null)}
        mode={table ? 'dine_in' : 'pickup'}
        onPromotionSelected={(...elegida) =>
          setRonda((actual) => agregarPromocionALaRonda(actual, ...elegida))
        }
      />
      <DialogoComensales
        abierto={encima?.tipo === 'comensales'}
        mesa={table?.table_number ?? null}
        onCerrar={() => setEncima(null)}
        onConfirm={(elegidos) => {
          // The dialog closes first, and the count is stored so that another try after a failure
          // does not ask again. It is also handed over directly, since enviar still sees the old
          // state here.
          setEncima(null)
          setComensales(elegidos)
          void enviar(elegidos)
        }}
      />
    </CapaCompleta>
  )
}

/** The key under which a round is made once. Another round, or one for another order, gets another. */
function useClaveDeRonda(): (ronda: Ronda, destino: string | null) => string {
  // A ref and not state, because the key must be readable at once during the sending and changing
  // it needs no new drawing.
  const ultima = useRef<{ ronda: Ronda; destino: string | null; clave: string } | null>(null)
  return (ronda, destino) => {
    // Rounds are compared by reference. Sending again after a failure, with the same array and the
    // same order, gives the same key; if a dish was added meanwhile, or the destination went from
    // null to an order's id, a new one is made.
    if (ultima.current?.ronda !== ronda || ultima.current.destino !== destino) {
      ultima.current = { ronda, destino, clave: nuevaClave('mesa') }
    }
    return ultima.current.clave
  }
}
