import { useQuery } from '@tanstack/react-query'
import { LayoutGrid } from 'lucide-react'
import { useState } from 'react'
import type { Fila } from '@/core/backend/Fila.ts'
import { estadosDeMesa } from '@/core/pedidos/estadosDePedido.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { AvisoEnPapel } from '@/pos/cocina/AvisoEnPapel.tsx'
import { leerMesasLibres } from '@/pos/mesas/leerMesasLibres.ts'
import { OtraCuenta, TransferenciaSinRespuesta, transferirMesa } from '@/pos/mesas/transferirMesa.ts'
import { avisar } from '@/ui/avisos.tsx'
import { ChipEstadoMapeado } from '@/ui/ChipEstado.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { unaParada } from '@/ui/unaParada.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { useTarea } from '@/ui/useTarea.ts'

type Mesa = Pick<Fila<'restaurant_tables'>, 'id' | 'table_number'>

const SOBRE_LA_TRANSFERENCIA = 'transferencia de mesa'

interface DialogoTransferirMesaProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  readonly sourceTable: Mesa | null
  /** The account that moves. */
  readonly pedidos: readonly Pick<Fila<'orders'>, 'id'>[]
  /** Called too when the account is not there any more, and what the screen shows of it is out of date. */
  readonly onTransferComplete: () => void
}

/** Moves a table's account to a free table. */
export function DialogoTransferirMesa({ abierto, ...resto }: DialogoTransferirMesaProps) {
  return abierto && <Transfiriendo {...resto} />
}

function Transfiriendo({
  onCerrar: cerrar,
  sourceTable,
  pedidos,
  onTransferComplete,
}: Omit<DialogoTransferirMesaProps, 'abierto'>) {
  const { currentBranchId } = useBranch()
  // As the person saw it: the next guests do not move.
  const [vistos] = useState(() => pedidos.map(({ id }) => id))
  const [destino, setDestino] = useState<Mesa | null>(null)
  const {
    data: libres,
    isError,
    isFetching,
    refetch,
  } = useQuery({
    queryKey: ['mesas-libres', currentBranchId],
    queryFn: () => leerMesasLibres(currentBranchId ?? ''),
    enabled: currentBranchId !== null,
    // A table that was free a while ago may have guests.
    gcTime: 0,
  })

  const [transfiriendo, transferir] = useTarea(async () => {
    if (!sourceTable || !destino || !currentBranchId) return
    avisar.retirar(SOBRE_LA_TRANSFERENCIA)
    try {
      await transferirMesa({
        branchId: currentBranchId,
        desde: sourceTable.id,
        hasta: destino.id,
        pedidos: vistos,
      })
    } catch (causa) {
      console.error('Error transferring table:', causa)
      if (causa instanceof OtraCuenta) {
        avisar.error('No se movió nada', {
          descripcion: `La cuenta que veías ya no está en la Mesa ${sourceTable.table_number}: se cobró, se canceló o la movieron.`,
          sobre: SOBRE_LA_TRANSFERENCIA,
        })
        onTransferComplete()
        cerrar()
        return
      }
      avisar.error('Error', {
        descripcion:
          causa instanceof TransferenciaSinRespuesta
            ? 'No hubo respuesta: revisa en qué mesa quedó la cuenta.'
            : 'No se pudo transferir la mesa',
        sobre: SOBRE_LA_TRANSFERENCIA,
      })
      setDestino(null)
      void refetch()
      return
    }
    avisar.exito('Mesa transferida', {
      descripcion: `Cuenta movida de Mesa ${sourceTable.table_number} a Mesa ${destino.table_number}`,
    })
    onTransferComplete()
    cerrar()
  })

  return (
    <DialogoFormulario
      titulo={`Transferir Mesa ${sourceTable?.table_number ?? ''}`}
      descripcion="Selecciona la mesa destino para mover la cuenta:"
      accion={transfiriendo ? 'Transfiriendo...' : 'Transferir'}
      disabled={!destino || !sourceTable || vistos.length === 0}
      ocupado={transfiriendo}
      onEnviar={transferir}
      onCerrar={cerrar}
    >
      <AvisoEnPapel pedidos={vistos} />
      {!libres && isError ? (
        <EstadoFallido
          titulo="No se pudieron leer las mesas"
          onReintentar={refetch}
          reintentando={isFetching}
        />
      ) : !libres ? (
        <div role="status" aria-label="Cargando" className="grid grid-cols-2 gap-2">
          {['a', 'b', 'c', 'd'].map((lugar) => (
            <Esqueleto key={lugar} className="h-20 rounded-xl" />
          ))}
        </div>
      ) : libres.length === 0 ? (
        <EstadoVacio icono={LayoutGrid} titulo="No hay mesas disponibles" />
      ) : (
        <ul ref={unaParada} className="grid grid-cols-[repeat(auto-fill,minmax(9.5rem,1fr))] gap-2">
          {libres.map((mesa) => (
            <li key={mesa.id}>
              <button
                type="button"
                aria-pressed={mesa.id === destino?.id}
                disabled={transfiriendo}
                onClick={() => setDestino(mesa)}
                className={unirClases(
                  'grid size-full min-h-16 content-center gap-1 rounded-xl border bg-card p-3 text-left hover:bg-accent',
                  mesa.id === destino?.id && 'border-enfasis inset-ring inset-ring-enfasis',
                )}
              >
                <span className="flex items-center justify-between gap-2">
                  <span className="font-semibold whitespace-nowrap tabular-nums">
                    Mesa {mesa.table_number}
                  </span>
                  <ChipEstadoMapeado estado="libre" etiquetas={estadosDeMesa} />
                </span>
                <span className="text-sm text-muted-foreground">{mesa.capacity} personas</span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </DialogoFormulario>
  )
}
