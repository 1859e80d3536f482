/*
 * Shows who delivers an order and lets somebody else be chosen. The button works from what its
 * parent knows plus the latest assignment made here, while the dialog reads the delivery afresh
 * when it opens. An assignment is sent along with the delivery as the dialog saw it, so a change
 * made elsewhere can come back as a refusal. In that case the dialog stays open with the new
 * state; after a success it informs the button, which informs the parent, and closes.
 */
import { Ban, Bike, Check } from 'lucide-react'
import { useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { RequiereInternet } from '@/pos/caja/RequiereInternet.tsx'
import { asignarPedido, EntregaCambiada } from '@/pos/reparto/asignarPedido.ts'
import { entregasPendientes } from '@/pos/reparto/entregasPendientes.ts'
import { type Entrega, leerEntregaDePedido } from '@/pos/reparto/leerEntregaDePedido.ts'
import type { Repartidor } from '@/pos/reparto/leerRepartidores.ts'
import { useRepartidores } from '@/pos/reparto/useRepartidores.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { unaParada } from '@/ui/unaParada.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { useTarea } from '@/ui/useTarea.ts'

interface AsignarRepartidorProps {
  readonly orderId: string
  /**
   * Null while nobody has the order. It may lag behind an assignment made here.
   */
  readonly currentDriverId: string | null
  /**
   * Called after the assignment has gone through, while the dialog is still open.
   */
  readonly onDriverAssigned: (driverId: string, nombre: string) => void
}

/** Hands a delivery to one of the branch's drivers, now or again. */
export function AsignarRepartidor({ orderId, currentDriverId, onDriverAssigned }: AsignarRepartidorProps) {
  const { enLinea } = useConexion()
  const { currentBranchId } = useBranch()
  const [abierto, setAbierto] = useState(false)
  // Whoever shows the account may hold a copy that does not learn of the new driver.
  const [cambio, setCambio] = useState<{ readonly de: string | null; readonly a: string } | null>(null)
  // An assignment made here counts as long as the parent still shows the driver from before it.
  // With "a" from the parent and "b" chosen, "b" is shown; once the parent passes "b" or "c", its
  // word counts again. Before any change the left side is undefined, which does not equal a null
  // driver, so the parent's value is taken.
  const elegido = cambio?.de === currentDriverId ? cambio.a : currentDriverId
  // The flag is true once there is a driver, as the button needs the list just to find a name.
  const { data: repartidores } = useRepartidores(currentBranchId, elegido !== null)
  // Undefined while the list is loading or if the driver is not in it. The button then reads
  // "Asignar Repartidor", even though somebody may have the order.
  const nombre = repartidores?.find(({ user_id }) => user_id === elegido)?.full_name

  return (
    <>
      <RequiereInternet activo={!enLinea}>
        <Button
          variant="outline"
          disabled={!enLinea}
          onClick={() => setAbierto(true)}
          className="max-w-full grow"
        >
          <Bike aria-hidden />
          <span className="truncate">
            {nombre && <span className="sr-only">Repartidor: </span>}
            {nombre || 'Asignar Repartidor'}
          </span>
        </Button>
      </RequiereInternet>
      {abierto && currentBranchId && (
        <Eligiendo
          orderId={orderId}
          branchId={currentBranchId}
          onAsignado={({ user_id, full_name }) => {
            // Remembers which driver the parent showed at this moment, so that the assignment
            // lapses as soon as the parent shows another.
            setCambio({ de: currentDriverId, a: user_id })
            onDriverAssigned(user_id, full_name)
            avisar.exito('Repartidor asignado', { descripcion: `${full_name} entregará este pedido` })
          }}
          onCerrar={() => setAbierto(false)}
        />
      )}
    </>
  )
}

interface EligiendoProps {
  readonly orderId: string
  readonly branchId: string
  /**
   * Comes before onCerrar, and not at all when the assignment fails.
   */
  readonly onAsignado: (repartidor: Repartidor) => void
  readonly onCerrar: () => void
}

/**
 * Warns about what a new choice would undo, lists the branch's drivers and assigns the one tapped.
 * A cancelled order shows no list, so nobody can be assigned to it from here.
 */
function Eligiendo({ orderId, branchId, onAsignado, onCerrar }: EligiendoProps) {
  // As it is when the dialog opens, and not as the account behind it remembers it: a driver may have set off since.
  const { datos: visto, cargar } = useLectura({
    clave: ['entrega de pedido', orderId],
    // The result holds both the delivery and whether the order itself is cancelled. Until it is
    // there, the drivers can be seen but not tapped.
    leer: () => leerEntregaDePedido(orderId),
  })
  // Used after a refusal: the delivery is read again, and the notice that comes with it is shown
  // above the drivers.
  const { volverAVer, aviso } = useLoVisto(async () => {
    await cargar()
    return undefined
  })
  // A cancelled delivery is shown as none: no driver is marked and no warning appears. It stays
  // undefined until the first reading arrives.
  const entrega = visto?.entrega?.status === 'cancelled' ? null : visto?.entrega
  const { data: repartidores, isPending, isError, isFetching, refetch } = useRepartidores(branchId)

  // While this runs, the drivers are disabled and the dialog ignores attempts to close it, so a
  // second choice cannot overtake the first.
  const [asignando, asignar] = useTarea(async (repartidor: Repartidor) => {
    // Without a reading there is no seen state to send along with the assignment.
    if (!visto) return
    // Takes down the error of an earlier attempt, which was raised under the same order id.
    avisar.retirar(orderId)
    try {
      // Sends the delivery as it was read, even a cancelled one, and not the version simplified
      // for display: the comparison needs what was really there.
      await asignarPedido({ orderId, branchId, vista: visto.entrega }, repartidor.user_id)
    } catch (causa) {
      // Somebody changed the delivery in the meantime. The new state is awaited and the dialog
      // stays open, so that the choice is made again with it in view.
      if (causa instanceof EntregaCambiada) {
        await volverAVer()
        return
      }
      console.error('Error assigning driver:', causa)
      avisar.error('Error', { descripcion: 'No se pudo asignar el repartidor', sobre: orderId })
      // After any other failure it is not certain what was stored, so the delivery is read again.
      // It is not awaited, which frees the buttons without waiting for the reading.
      void cargar()
      return
    }
    // Reached on success alone, since both failures return earlier.
    onAsignado(repartidor)
    onCerrar()
  })

  return (
    <Dialogo
      abierto
      onCambio={() => !asignando && onCerrar()}
      titulo="Seleccionar Repartidor"
      descripcion="Elige quién entregará este pedido"
      ancho="chico"
    >
      {aviso && <div className="mb-4">{aviso}</div>}
      {entrega && <ComoVa entrega={entrega} repartidores={repartidores ?? []} />}
      {visto?.cancelado ? (
        <EstadoVacio icono={Ban} titulo="El pedido está cancelado" texto="Ya nadie tiene que llevarlo." />
      ) : repartidores?.length ? (
        <ul ref={unaParada} className="grid gap-2">
          {repartidores.map((repartidor) => (
            <li key={repartidor.user_id}>
              <button
                type="button"
                aria-pressed={repartidor.user_id === entrega?.driver_id}
                disabled={asignando || !visto}
                onClick={() => void asignar(repartidor)}
                className={unirClases(
                  `flex min-h-14 w-full items-center justify-between gap-3 rounded-xl border bg-card px-4 py-2 text-left
                   hover:bg-accent disabled:opacity-60`,
                  repartidor.user_id === entrega?.driver_id && 'border-enfasis',
                )}
              >
                <span className="grid min-w-0">
                  <span className="truncate font-medium">{repartidor.full_name}</span>
                  <span className="text-sm text-muted-foreground tabular-nums">
                    {entregasPendientes(repartidor.pendingCount)}
                  </span>
                </span>
                {repartidor.user_id === entrega?.driver_id && (
                  <Check aria-hidden className="size-5 shrink-0 text-enfasis" />
                )}
              </button>
            </li>
          ))}
        </ul>
      ) : isPending ? (
        <div role="status" aria-label="Cargando" className="grid gap-2">
          <Esqueleto className="h-14 rounded-xl" />
          <Esqueleto className="h-14 rounded-xl" />
        </div>
      ) : isError ? (
        <EstadoFallido
          titulo="No se pudieron leer los repartidores"
          onReintentar={refetch}
          reintentando={isFetching}
        />
      ) : (
        <EstadoVacio
          icono={Bike}
          titulo="No hay repartidores disponibles"
          texto="Crea usuarios con rol &quot;Repartidor&quot;"
        />
      )}
    </Dialogo>
  )
}

interface ComoVaProps {
  readonly entrega: Entrega
  readonly repartidores: readonly Repartidor[]
}

/** What choosing somebody else would undo. */
function ComoVa({ entrega: { driver_id, status }, repartidores }: ComoVaProps) {
  // An empty name also falls back to the general wording, as does a driver who is no longer in the
  // list or a list still loading.
  const nombre = repartidores.find(({ user_id }) => user_id === driver_id)?.full_name || 'El repartidor'
  const texto =
    status === 'en_route'
      ? `${nombre} ya va en camino. Si eliges a otra persona, deja de ver la dirección.`
      : status === 'delivered' &&
        `${nombre} ya lo entregó. Elige a alguien solo si hay que llevarlo otra vez.`
  // For a status other than on the way or delivered the text is false, and React draws nothing for
  // it.
  return texto && <p className="mb-4 rounded-xl bg-warning/10 px-4 py-3 text-sm text-pretty">{texto}</p>
}
