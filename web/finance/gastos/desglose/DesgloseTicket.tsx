/*
 * Lists the lines read from one expense's receipt and lets each be settled or reopened. Lines and
 * ingredients are read side by side, and nothing is listed until both are there. A line's status
 * picks its view: pending ones go to PartidaPendiente, the rest to PartidaResuelta. Both views
 * report back through one callback, which marks lines and ingredients as changed, so a line may
 * switch views after being read again.
 */
import { PackageOpen } from 'lucide-react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { formatearMedida } from '@/core/cantidades/unidades.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import {
  type Insumo,
  leerInsumos,
  leerPartidas,
  medidaDePartida,
  type Partida,
} from '@/finance/gastos/desglose/Partida.ts'
import { PartidaPendiente } from '@/finance/gastos/desglose/PartidaPendiente.tsx'
import { useLibro, useLibrosCambiados } from '@/finance/libros/useLibro.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface DesgloseTicketProps {
  readonly gastoId: string
  /**
   * May be empty; the heading then drops its separator too.
   */
  readonly titulo: string
  readonly onCerrar: () => void
}

/** The lines of an expense's receipt, each on its way into the stock or set aside. */
export function DesgloseTicket({ gastoId, titulo, onCerrar }: DesgloseTicketProps) {
  // The expense's id sets this entry apart from the list's counts, which are kept under "partidas"
  // alone.
  const partidas = useLibro({ clave: ['partidas', gastoId], leer: () => leerPartidas(gastoId) })
  const insumos = useLibro({ clave: ['insumos'], leer: leerInsumos })
  const librosCambiados = useLibrosCambiados()
  // Ingredients are named as well as lines, because settling or reopening a line can touch the
  // stock and not just the receipt.
  const alCambiar = () => librosCambiados('partidas', 'insumos')
  return (
    <Dialogo
      abierto
      firme
      ancho="grande"
      titulo={titulo ? `Desglose del ticket · ${titulo}` : 'Desglose del ticket'}
      descripcion="Lo que el sistema reconoció con certeza ya entró al inventario. Resuelve lo pendiente una vez y la próxima compra de ese producto con ese proveedor entra sola."
      onCambio={onCerrar}
    >
      <AvisoDeLectura falla={partidas.falla || insumos.falla} />
      {!partidas.datos || !insumos.datos ? (
        <Cargando />
      ) : partidas.datos.length === 0 ? (
        <EstadoVacio icono={PackageOpen} titulo="Este gasto no tiene desglose de productos." />
      ) : (
        <ul className="grid gap-2 pt-2">
          {partidas.datos.map((partida) => (
            <li key={partida.id} className="rounded-xl border bg-card p-3 sm:px-4">
              {partida.status === 'pendiente' ? (
                <PartidaPendiente partida={partida} insumos={insumos.datos ?? []} onResuelta={alCambiar} />
              ) : (
                <PartidaResuelta partida={partida} insumos={insumos.datos ?? []} onReabierta={alCambiar} />
              )}
            </li>
          ))}
        </ul>
      )}
    </Dialogo>
  )
}

interface PartidaResueltaProps {
  readonly partida: Partida
  readonly insumos: readonly Insumo[]
  readonly onReabierta: () => void
}

/**
 * Shows a line that is no longer pending. One that was applied names its ingredient and the
 * quantity added; any other status reads as not being stock.
 */
function PartidaResuelta({ partida, insumos, onReabierta }: PartidaResueltaProps) {
  // Finds nothing if the line has no ingredient or the list lacks it. The badge then says
  // "Inventario", and the quantity is formatted with an empty unit.
  const insumo = insumos.find(({ id }) => id === partida.ingredient_id)

  // Asks the backend to reopen the line instead of changing it here. The callback runs after an
  // error too: the refusal may mean that the line changed elsewhere, and reading again shows how
  // it stands now.
  const [reabriendo, reabrir] = useTarea(async () => {
    const { error } = await rpcSeguro('reabrir_partida_gasto', { p_item: partida.id })
    if (error) avisar.error(mensajeDeError(error))
    onReabierta()
  })

  return (
    <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1.5">
      <div className="min-w-0">
        <p className="text-sm font-medium wrap-anywhere">{partida.description}</p>
        <p className="text-xs text-muted-foreground tabular-nums">{medidaDePartida(partida)}</p>
      </div>
      <div className="flex items-center gap-1">
        {partida.status === 'aplicado' ? (
          <Insignia tono="exito">
            {insumo?.name ?? 'Inventario'}
            {/* Unknown once its ingredient is counted in pieces instead. */}
            {partida.stock_quantity !== null &&
              ` +${formatearMedida(partida.stock_quantity, insumo?.unit ?? '')}`}
          </Insignia>
        ) : (
          <Insignia>No es inventario</Insignia>
        )}
        <Button
          variant="ghost"
          size="sm"
          aria-label={`Corregir ${partida.description}`}
          ocupado={reabriendo}
          onClick={reabrir}
          className="pointer-coarse:h-11"
        >
          Corregir
        </Button>
      </div>
    </div>
  )
}
