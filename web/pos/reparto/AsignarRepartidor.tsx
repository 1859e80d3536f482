import { Bike, Check } from 'lucide-react'
import { useState } from 'react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { RequiereInternet } from '@/pos/caja/RequiereInternet.tsx'
import { asignarPedido } from '@/pos/reparto/asignarPedido.ts'
import { entregasPendientes } from '@/pos/reparto/entregasPendientes.ts'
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

interface AsignarRepartidorProps {
  readonly orderId: string
  readonly currentDriverId: string | null
  readonly onDriverAssigned: (driverId: string, nombre: string) => void
}

/** Hands a delivery to one of the branch's drivers, now or again. */
export function AsignarRepartidor({ orderId, currentDriverId, onDriverAssigned }: AsignarRepartidorProps) {
  const { enLinea } = useConexion()
  const { currentBranchId } = useBranch()
  const [abierto, setAbierto] = useState(false)
  // Whoever shows the account may hold a copy that does not learn of the new driver.
  const [cambio, setCambio] = useState<{ readonly de: string | null; readonly a: string } | null>(null)
  const elegido = cambio?.de === currentDriverId ? cambio.a : currentDriverId
  const { data: repartidores } = useRepartidores(currentBranchId, elegido !== null)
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
          elegido={elegido}
          onAsignado={({ user_id, full_name }) => {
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
  readonly elegido: string | null
  readonly onAsignado: (repartidor: Repartidor) => void
  readonly onCerrar: () => void
}

function Eligiendo({ orderId, branchId, elegido, onAsignado, onCerrar }: EligiendoProps) {
  const { data: repartidores, isPending, isError, isFetching, refetch } = useRepartidores(branchId)
  const [asignando, setAsignando] = useState(false)

  async function asignar(repartidor: Repartidor): Promise<void> {
    avisar.retirar(orderId)
    setAsignando(true)
    try {
      await asignarPedido(orderId, repartidor.user_id, branchId)
    } catch (causa) {
      console.error('Error assigning driver:', causa)
      avisar.error('Error', { descripcion: 'No se pudo asignar el repartidor', sobre: orderId })
      setAsignando(false)
      return
    }
    onAsignado(repartidor)
    onCerrar()
  }

  return (
    <Dialogo
      abierto
      onCambio={() => !asignando && onCerrar()}
      titulo="Seleccionar Repartidor"
      descripcion="Elige quién entregará este pedido"
      ancho="chico"
    >
      {repartidores?.length ? (
        <ul ref={unaParada} className="grid gap-2">
          {repartidores.map((repartidor) => (
            <li key={repartidor.user_id}>
              <button
                type="button"
                aria-pressed={repartidor.user_id === elegido}
                disabled={asignando}
                onClick={() => void asignar(repartidor)}
                className={unirClases(
                  `flex min-h-14 w-full items-center justify-between gap-3 rounded-xl border bg-card px-4 py-2 text-left
                   hover:bg-accent disabled:opacity-60`,
                  repartidor.user_id === elegido && 'border-enfasis',
                )}
              >
                <span className="grid min-w-0">
                  <span className="truncate font-medium">{repartidor.full_name}</span>
                  <span className="text-sm text-muted-foreground tabular-nums">
                    {entregasPendientes(repartidor.pendingCount)}
                  </span>
                </span>
                {repartidor.user_id === elegido && (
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
