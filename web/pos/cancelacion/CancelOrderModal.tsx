/*
 * Lets the cashier pick orders of one account, give a reason and, if needed, a PIN, and then
 * cancels them through cancelarPedidos. The list, the ticks and the fields are local state, and
 * the chosen orders, their total and the need for a PIN are worked out again from it on each
 * render. An attempt ends in one of three ways: all cancelled, which closes the dialog; orders
 * that changed meanwhile, which are read again; or an error, after which the orders not yet
 * cancelled stay for another try.
 */
import { useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { cambioDeTotal, useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import {
  cancelarPedidos,
  type PedidoACancelar,
  requierePinCancelacion,
} from '@/pos/cancelacion/cancelarPedidos.ts'
import {
  LARGO_MOTIVO,
  type MotivoPredefinido,
  motivoCancelacion,
  motivosCancelacion,
} from '@/pos/cancelacion/motivoCancelacion.ts'
import { AvisoEnPapel } from '@/pos/cocina/AvisoEnPapel.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { ConjuntoCampos } from '@/ui/ConjuntoCampos.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { useTarea } from '@/ui/useTarea.ts'

// What the button that opens this dialog says while it is disabled.
export const AVISO_CANCELAR_SIN_INTERNET = 'Necesitas internet para cancelar'
export const AVISO_CANCELAR_POR_SINCRONIZAR = 'Espera a que la cuenta se sincronice para cancelarla'

/**
 * Adds to what cancelarPedidos needs the words that the dialog shows for an order.
 */
export interface PedidoPorCancelar extends PedidoACancelar {
  readonly etiqueta: string
  /** Who waits for it elsewhere, with his number: nobody else calls him. */
  readonly loEspera?: string | undefined
}

interface CancelOrderModalProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  /** The table or account. */
  readonly titulo: string
  /** As they were when the dialog opened: others who sit down meanwhile have nothing to do with it. */
  readonly pedidos: readonly PedidoPorCancelar[]
  /** Those of them that are still open, as they are now. */
  readonly releer: (ids: readonly string[]) => Promise<readonly PedidoPorCancelar[]>
  /** Called with the orders that were cancelled. If one failed after them, `todos` is false. */
  readonly onCancelled: (cancelados: readonly string[], todos: boolean) => void
}

/** Cancels whole orders of an account, with a reason and, where the role asks for it, a manager's PIN. */
export function CancelOrderModal({ abierto, ...resto }: CancelOrderModalProps) {
  // The inner component exists only while the dialog is open, so each opening starts with an empty
  // reason and PIN, and with the orders passed at that moment.
  return abierto && <Cancelando {...resto} />
}

function Cancelando({
  onCerrar,
  titulo,
  pedidos: alAbrir,
  releer,
  onCancelled,
}: Omit<CancelOrderModalProps, 'abierto'>) {
  const { role } = useAuth()
  const { currentBranchId } = useBranch()
  // Later changes of the prop are ignored. The list changes only after a reread, or when part of
  // the orders was cancelled before an error.
  const [pedidos, setPedidos] = useState(alAbrir)
  // All orders start ticked. Ids of orders that have left the list may stay in here, so the set
  // has to be read through pedidos and its size is not the number chosen.
  const [marcados, setMarcados] = useState<ReadonlySet<string>>(() => new Set(pedidos.map(({ id }) => id)))
  const [predefinido, setPredefinido] = useState<MotivoPredefinido | null>(null)
  const [detalle, setDetalle] = useState('')
  const [pin, setPin] = useState('')
  const [error, setError] = useState('')
  // Runs when volverAVer is called. It returns the words about what changed, or nothing when no
  // order is left, in which case a notice takes over and the dialog closes.
  const { volverAVer, aviso } = useLoVisto(async () => {
    const actuales = await releer(pedidos.map(({ id }) => id))
    setPedidos(actuales)
    // Here total is still the sum from before the reread, because setPedidos does not alter the
    // values of a render that has already run. That is what makes the comparison of old and new
    // possible.
    if (actuales.length > 0) return cambioDeTotal(total, sumar(actuales.filter(({ id }) => marcados.has(id))))
    avisar.error('Ya no están abiertos', { descripcion: 'Otra persona cobró o canceló estos pedidos.' })
    onCerrar()
    return
  })

  // A single order is drawn without a checkbox, so it counts as chosen whatever marcados holds.
  const [unico] = pedidos.length === 1 ? pedidos : []
  const elegidos = unico ? [unico] : pedidos.filter(({ id }) => marcados.has(id))
  const motivo = motivoCancelacion(predefinido, detalle)
  // One order that needs the PIN is enough to ask for it for the whole selection. Unticking that
  // order hides the field again, but what was typed stays in the state.
  const conPin = elegidos.some(({ paidOnline }) => requierePinCancelacion(role, paidOnline))
  // Spaces around the PIN do not count: "123 " is too short, "1234" is enough. With no order
  // ticked or no reason, the button stays disabled.
  const completo = elegidos.length > 0 && motivo !== '' && (!conPin || pin.trim().length >= 4)
  const cuantos = `${elegidos.length} pedido${elegidos.length === 1 ? '' : 's'}`
  const total = sumar(elegidos)
  // Orders without anyone waiting add nothing, and the Set names a person once even if two chosen
  // orders wait for the same one.
  const losEsperan = [...new Set(elegidos.flatMap(({ loEspera }) => loEspera ?? []))]

  const [cancelando, cancelar] = useTarea(async () => {
    setError('')
    const resultado = await cancelarPedidos(
      elegidos,
      motivo,
      { role, pin, branchId: currentBranchId },
      rpcSeguro,
    )
    const { cancelados } = resultado
    if (resultado.cambio) {
      if (cancelados.length > 0) onCancelled(cancelados, false)
      await volverAVer()
      return
    }
    if (resultado.error === null) {
      onCancelled(cancelados, true)
      onCerrar()
      return
    }
    // Only a fault of the PIN itself empties the field; after another error the cashier can try
    // again without typing it anew.
    if (resultado.errorPin) setPin('')
    // If 1 of 3 orders went through, the message starts with "Se cancelaron 1 de 3. " and the
    // error follows.
    const avance = cancelados.length > 0 ? `Se cancelaron ${cancelados.length} de ${elegidos.length}. ` : ''
    setError(avance + resultado.error)
    if (cancelados.length > 0) {
      // Takes out what is already cancelled, so that the next try does not send it again and the
      // total covers only what remains.
      setPedidos(pedidos.filter(({ id }) => !cancelados.includes(id)))
      onCancelled(cancelados, false)
    }
  })

  function marcar(id: string, marcado: boolean): void {
    // React compares state by reference: changing the existing set in place would not draw the
    // ticks again.
    const otros = new Set(marcados)
    if (marcado) otros.add(id)
    else otros.delete(id)
    setMarcados(otros)
  }

  return (
    <DialogoFormulario
      titulo={`Cancelar pedido · ${titulo}`}
      descripcion="El pedido se marca como cancelado, sale de las cuentas abiertas y la mesa queda libre."
      accion={cancelando ? 'Cancelando...' : `Cancelar ${elegidos.length > 1 ? cuantos : 'pedido'}`}
      regreso="Volver"
      destructiva
      disabled={!completo}
      ocupado={cancelando}
      onEnviar={cancelar}
      onCerrar={onCerrar}
      className="gap-5"
    >
      <ConjuntoCampos disabled={cancelando} className="grid gap-5">
        {unico ? (
          <p className="flex items-center justify-between gap-3 rounded-xl bg-muted px-4 py-3">
            <EtiquetaPedido pedido={unico} />
          </p>
        ) : (
          <fieldset>
            <legend className="mb-2 text-sm font-medium">¿Qué pedidos cancelar?</legend>
            <div className="divide-y rounded-xl border">
              {pedidos.map((pedido) => (
                <Casilla
                  key={pedido.id}
                  valor={marcados.has(pedido.id)}
                  onCambio={(marcado) => marcar(pedido.id, marcado)}
                  className="px-4 py-2 [&>span]:flex [&>span]:flex-1 [&>span]:items-center [&>span]:justify-between [&>span]:gap-3"
                >
                  <EtiquetaPedido pedido={pedido} />
                </Casilla>
              ))}
            </div>
          </fieldset>
        )}
        <fieldset className="grid gap-2">
          <legend className="mb-2 text-sm font-medium">
            Motivo <span className="text-destructive">*</span>
          </legend>
          <div className="grid grid-cols-2 gap-2">
            {motivosCancelacion.map((opcion) => (
              <Button
                key={opcion}
                variant={opcion === predefinido ? 'default' : 'outline'}
                aria-pressed={opcion === predefinido}
                onClick={() => setPredefinido(opcion === predefinido ? null : opcion)}
              >
                {opcion}
              </Button>
            ))}
          </div>
          <AreaTexto
            aria-label="Detalle del motivo"
            rows={2}
            maxLength={LARGO_MOTIVO}
            className="min-h-16"
            value={detalle}
            onChange={(evento) => setDetalle(evento.target.value)}
            placeholder={predefinido && predefinido !== 'Otro' ? 'Detalle (opcional)' : 'Escribe el motivo'}
          />
        </fieldset>
      </ConjuntoCampos>
      {conPin && (
        <Campo etiqueta="PIN de cancelación *">
          <Entrada
            type="password"
            inputMode="numeric"
            autoComplete="off"
            maxLength={6}
            placeholder="Lo autoriza un encargado"
            // A disabled field would lose the focus, which it needs again after a wrong PIN.
            readOnly={cancelando}
            value={pin}
            onChange={(evento) => setPin(evento.target.value)}
          />
        </Campo>
      )}
      {aviso}
      {error && (
        <p role="alert" className="text-sm font-medium text-destructive">
          {error}
        </p>
      )}
      <AvisoEnPapel pedidos={elegidos.map(({ id }) => id)} />
      <p className="rounded-xl bg-warning/10 px-4 py-3 text-sm">
        Esto no se puede deshacer. Se cancelarán {cuantos} por {formatearImporte(total)} y quedará registrado
        con tu usuario.
        {elegidos.some(({ paidOnline }) => paidOnline) &&
          ' Lo que se pagó en línea regresa solo a la tarjeta del cliente.'}
        {losEsperan.length > 0 && ` Avísale a ${losEsperan.join(' y a ')}: lo está esperando.`}
      </p>
    </DialogoFormulario>
  )
}

/**
 * Rounds after adding, since sums of decimals drift: 0.1 + 0.2 gives 0.30000000000000004. An empty
 * list gives a sum of 0.
 */
const sumar = (pedidos: readonly PedidoPorCancelar[]) =>
  redondearCentavos(pedidos.reduce((suma, { total }) => suma + total, 0))

/**
 * Returns two siblings without a wrapper, because the surrounding row, single or with a checkbox,
 * pushes them to opposite ends.
 */
function EtiquetaPedido({ pedido }: { readonly pedido: PedidoPorCancelar }) {
  return (
    <>
      <span className="flex flex-wrap items-center gap-2">
        {pedido.etiqueta}
        {pedido.paidOnline && <Insignia tono="exito">Pagado en línea</Insignia>}
        {pedido.entregado && <Insignia tono="alerta">Ya se entregó</Insignia>}
      </span>
      <span className="font-semibold tabular-nums">{formatearImporte(pedido.total)}</span>
    </>
  )
}
