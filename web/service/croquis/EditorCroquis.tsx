/*
 * Lets an administrator arrange the areas and tables of the current branch. One reading brings
 * both lists into a single query entry, from which the canvas, the panels and the dialogs are
 * drawn. A drop changes that entry first and is stored afterwards, so the thing stays where it was
 * let go; the other changes are stored first and then read again. Two pieces of state steer the
 * screen: what is selected on the canvas, which decides the panels, and which dialog is open.
 */
import { useQueryClient } from '@tanstack/react-query'
import { ArrowLeft, Pencil, Plus } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { borrarFila, fijarEnFila } from '@/core/backend/filas.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { estadosDeMesa } from '@/core/pedidos/estadosDePedido.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { DialogoArea } from '@/service/croquis/DialogoArea.tsx'
import { type CambioCroquis, type Elegido, LienzoCroquis } from '@/service/croquis/LienzoCroquis.tsx'
import { ASPECTO_INICIAL, type AspectoZona, type Zona } from '@/service/croquis/Zona.ts'
import { DialogoMesa } from '@/service/mesas/DialogoMesa.tsx'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/** Where a table begins within the area that it is put into. */
const RINCON = 20

/**
 * Both lists are one value, so a plan is either read completely or not there at all.
 */
interface Croquis {
  readonly areas: readonly Zona[]
  readonly mesas: readonly Mesa[]
}

/**
 * The dialog on top of the plan; a single value, so two can never be open together. Each variant
 * carries the area or table that its dialog needs, and so does not depend on the selection.
 */
type Encima =
  | { readonly tipo: 'nuevaArea' }
  | { readonly tipo: 'area'; readonly area: Zona }
  | { readonly tipo: 'nuevaMesa'; readonly area: Zona }
  | { readonly tipo: 'mesa'; readonly mesa: Mesa }

/** The administrator's floor plan: areas, and the tables in them. */
export function EditorCroquis({ onCerrar }: { readonly onCerrar: () => void }) {
  const { currentBranchId } = useBranch()
  const consultas = useQueryClient()
  // The reading, the cancelling and the direct write below must all use this same key, or a drop
  // would change an entry that nobody draws. The branch is part of it, so each branch has its own
  // plan.
  const clave = ['editor-croquis', currentBranchId]
  const { datos: croquis, cargar: cargarCroquis } = useLectura({
    clave,
    leer: () => leerCroquis(currentBranchId ?? ''),
    activa: currentBranchId !== null,
  })
  // The empty defaults serve the lookups that run before the first reading is there; the skeleton
  // further down keeps them from being shown as an empty plan.
  const { areas = [], mesas = [] } = croquis ?? {}
  const [elegido, setElegido] = useState<Elegido | null>(null)
  const [encima, setEncima] = useState<Encima | null>(null)
  /** What was chosen for a new area: somebody may have closed the dialog only to look at the plan again. */
  const [porCrear, setPorCrear] = useState<AspectoZona>(ASPECTO_INICIAL)
  // The selection is an id and is looked up at each drawing, so the panels show the newest values
  // and vanish when the thing is gone. The kind is not compared, so this relies on no area having
  // the same id as a table.
  const area = areas.find(({ id }) => id === elegido?.id)
  const mesa = mesas.find(({ id }) => id === elegido?.id)

  // Shows a dropped area or table at its new place at once, then stores it. The steps must keep
  // their order: ask for a running reading, cancel it, write to the cache, store, and only then
  // read again if needed.
  async function soltarEnCroquis({ tipo, id }: Elegido, cambio: CambioCroquis): Promise<void> {
    // Can run over both lists, since only the thing with this id is replaced; the others stay the
    // same objects.
    const aplicar = <Cosa extends { readonly id: string }>(cosa: Cosa): Cosa =>
      cosa.id === id ? { ...cosa, ...cambio } : cosa
    // A reading on its way would show the old place again, so it is cancelled and begun anew.
    const leyendo = consultas.isFetching({ queryKey: clave }) > 0
    // `leyendo` has to be asked before this, because afterwards nothing is being fetched any more
    // and the interrupted reading would not be made up for.
    await consultas.cancelQueries({ queryKey: clave })
    // With no plan in the cache the function gives undefined, and then react-query leaves the
    // entry as it is.
    consultas.setQueryData<Croquis>(
      clave,
      (actual) => actual && { areas: actual.areas.map(aplicar), mesas: actual.mesas.map(aplicar) },
    )
    // An area stores the change whole, a table just its two coordinates.
    const { position_x, position_y } = cambio
    const error =
      tipo === 'area'
        ? await fijarEnFila('floor_plan_areas', id, cambio)
        : await fijarEnFila('restaurant_tables', id, { position_x, position_y })
    // A success needs no reading of its own, as the cache already holds the new place; it is read
    // again just where one was cancelled. On a failure the reading replaces the place that was
    // shown too early.
    if (error) alFallar(error)
    else if (leyendo) void cargarCroquis()
  }

  /** Reads the plan anew after a failure: what is shown may not be what is stored any more. */
  function alFallar(causa: unknown): void {
    avisar.error('Error', { descripcion: mensajeDeError(causa) })
    void cargarCroquis()
  }

  /** Deletes an area. Its tables keep their places and wait for another area. */
  async function eliminarAreaCroquis({ id }: Zona): Promise<void> {
    // Nothing is taken from the screen before the answer, so after a failure the area is still
    // there and still selected.
    const error = await borrarFila('floor_plan_areas', id)
    if (error) {
      alFallar(error)
      return
    }
    avisar.exito('Área eliminada')
    // Cleared before the new reading arrives: until then the old list still has the area, and its
    // panel would stay open with a button to add tables to it.
    setElegido(null)
    void cargarCroquis()
  }

  // Gives a table its area and a place inside it in one write, so it never belongs to the area
  // while standing elsewhere. A failure needs no new reading here, since nothing was shown ahead
  // of the answer.
  async function asignarMesaAArea({ id }: Mesa, destino: Zona): Promise<void> {
    const error = await fijarEnFila('restaurant_tables', id, lugarEn(destino))
    if (error) avisar.error('Error', { descripcion: mensajeDeError(error) })
    else void cargarCroquis()
  }

  // Shared by the loading view and the full one, so the way back works while the plan is loading.
  // The button waits for the reading, because a new area gets the number of areas as its
  // `display_order`: with 3 areas, numbered from 0, the next one gets 3.
  const encabezado = (
    <header className="flex flex-wrap items-center gap-3">
      <BotonIcono icono={ArrowLeft} etiqueta="Volver a las mesas" onClick={onCerrar} />
      <div className="mr-auto">
        <h1 className="text-xl font-semibold md:text-2xl">Editor de Croquis</h1>
        <p className="text-sm text-muted-foreground">Arrastra las áreas y mesas para organizarlas</p>
      </div>
      <Button disabled={!croquis} onClick={() => setEncima({ tipo: 'nuevaArea' })}>
        <Plus aria-hidden />
        Nueva Área
      </Button>
    </header>
  )
  // An unread plan must not look empty: somebody would draw it all again.
  if (!croquis) {
    return (
      <div className="grid gap-5">
        {encabezado}
        <div role="status" aria-label="Cargando el croquis">
          <Esqueleto className="h-125 rounded-xl" />
        </div>
      </div>
    )
  }

  return (
    <div className="grid gap-5">
      {encabezado}

      <LienzoCroquis
        areas={areas}
        mesas={mesas}
        elegido={elegido}
        onElegir={setElegido}
        onSoltar={(cual, cambio) => void soltarEnCroquis(cual, cambio)}
        onEditarArea={(cual) => setEncima({ tipo: 'area', area: cual })}
        onEliminarArea={(cual) => void eliminarAreaCroquis(cual)}
        onEditarMesa={(cual) => setEncima({ tipo: 'mesa', mesa: cual })}
      />

      <div className="grid items-start gap-4 lg:grid-cols-2">
        {area && (
          <Panel
            titulo={`Área: ${area.name}`}
            accion={
              <Button variant="outline" onClick={() => setEncima({ tipo: 'nuevaMesa', area })}>
                <Plus aria-hidden />
                Agregar Mesa
              </Button>
            }
          >
            <MesasDeArea
              mesas={mesas.filter(({ floor_plan_area_id }) => floor_plan_area_id === area.id)}
              onEditar={(cual) => setEncima({ tipo: 'mesa', mesa: cual })}
            />
          </Panel>
        )}
        {mesa && (
          <Panel
            titulo={`Mesa ${mesa.table_number}`}
            accion={
              <Button variant="outline" onClick={() => setEncima({ tipo: 'mesa', mesa })}>
                <Pencil aria-hidden />
                Editar Mesa
              </Button>
            }
          >
            <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1 text-sm">
              <dt className="text-muted-foreground">Capacidad:</dt>
              <dd>{mesa.capacity} personas</dd>
              <dt className="text-muted-foreground">Estado:</dt>
              <dd>{estadosDeMesa[mesa.status].etiqueta}</dd>
              <dt className="text-muted-foreground">Área:</dt>
              <dd>{areas.find(({ id }) => id === mesa.floor_plan_area_id)?.name ?? 'Sin asignar'}</dd>
            </dl>
          </Panel>
        )}
        <Panel titulo="Mesas sin asignar">
          <MesasSinAsignar
            mesas={mesas.filter(({ floor_plan_area_id }) => floor_plan_area_id === null)}
            areas={areas}
            onAsignar={(cual, destino) => void asignarMesaAArea(cual, destino)}
          />
        </Panel>
      </div>

      {(encima?.tipo === 'nuevaArea' || encima?.tipo === 'area') && currentBranchId && (
        <DialogoArea
          area={
            encima.tipo === 'area'
              ? encima.area
              : { ...porCrear, branch_id: currentBranchId, display_order: areas.length }
          }
          onGuardada={() => void cargarCroquis()}
          onCerrar={(pendiente) => {
            // Only the choices for a new area are kept; those of an edit are dropped, or the next
            // new area would begin with them. Null comes after a creation and resets to the
            // initial look.
            if (encima.tipo === 'nuevaArea') setPorCrear(pendiente ?? ASPECTO_INICIAL)
            setEncima(null)
          }}
        />
      )}
      {encima?.tipo === 'nuevaMesa' && currentBranchId && (
        <DialogoMesa
          titulo={`Agregar Mesa a ${encima.area.name}`}
          forma={{ tipo: 'nueva', branchId: currentBranchId, lugar: lugarEn(encima.area) }}
          mesas={mesas}
          exito="Mesa agregada al área"
          onGuardada={() => void cargarCroquis()}
          onCerrar={() => setEncima(null)}
        />
      )}
      {encima?.tipo === 'mesa' && (
        <DialogoMesa
          titulo="Editar Mesa"
          forma={{ tipo: 'existente', mesa: encima.mesa }}
          mesas={mesas}
          exito="Mesa actualizada"
          onGuardada={() => {
            // A selected table is let go once it is saved. When the dialog was opened from the
            // list of an area, the selection is that area and stays, so its panel remains open for
            // the next table.
            if (elegido?.tipo === 'mesa') setElegido(null)
            void cargarCroquis()
          }}
          onCerrar={() => setEncima(null)}
        />
      )}
    </div>
  )
}

/**
 * Reads both lists at the same time under one shared time limit. A failure of either one rejects
 * the whole, so a plan without its tables is never taken for a complete one. Areas with the same
 * `display_order` are sorted by id, which keeps their order equal from one reading to the next.
 */
async function leerCroquis(branchId: string): Promise<Croquis> {
  const limite = limiteDeEspera()
  const [areas, mesas] = await Promise.all([
    clienteBackend
      .from('floor_plan_areas')
      .select('*')
      .eq('branch_id', branchId)
      .order('display_order')
      .order('id')
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend
      .from('restaurant_tables')
      .select('*')
      .eq('branch_id', branchId)
      .order('table_number')
      .abortSignal(limite)
      .throwOnError(),
  ])
  return { areas: areas.data, mesas: mesas.data }
}

/**
 * The place of a table counts from the plan's origin and not from its area, hence the sum: in an
 * area at 50, 50 the table begins at 70, 70. New tables and assigned ones use the same corner, so
 * two put into one area overlap until one is dragged away.
 */
function lugarEn({ id, position_x, position_y }: Zona) {
  return { floor_plan_area_id: id, position_x: position_x + RINCON, position_y: position_y + RINCON }
}

interface PanelProps {
  readonly titulo: string
  readonly accion?: ReactNode
  readonly children: ReactNode
}

/**
 * The heading row has a minimum height, so a panel without an action lines up with a neighbour
 * that has a button.
 */
function Panel({ titulo, accion, children }: PanelProps) {
  return (
    <Tarjeta className="grid gap-4">
      <div className="flex min-h-11 flex-wrap items-center justify-between gap-3">
        <h2 className="font-semibold">{titulo}</h2>
        {accion}
      </div>
      {children}
    </Tarjeta>
  )
}

interface MesasDeAreaProps {
  readonly mesas: readonly Mesa[]
  readonly onEditar: (mesa: Mesa) => void
}

/**
 * Lists the tables of the selected area; the colour of each badge follows the table's status. The
 * edit button names its table, since the icon alone would sound alike for all of them.
 */
function MesasDeArea({ mesas, onEditar }: MesasDeAreaProps) {
  if (mesas.length === 0) return <p className="text-sm text-muted-foreground">No hay mesas en esta área</p>
  return (
    <ul className="flex flex-wrap gap-x-3 gap-y-1">
      {mesas.map((mesa) => (
        <li key={mesa.id} className="flex items-center">
          <Insignia tono={estadosDeMesa[mesa.status].tono} className="tabular-nums">
            Mesa {mesa.table_number} ({mesa.capacity}p)
          </Insignia>
          <BotonIcono
            icono={Pencil}
            etiqueta={`Editar la mesa ${mesa.table_number} del área`}
            className="text-muted-foreground"
            onClick={() => onEditar(mesa)}
          />
        </li>
      ))}
    </ul>
  )
}

interface MesasSinAsignarProps {
  readonly mesas: readonly Mesa[]
  readonly areas: readonly Zona[]
  readonly onAsignar: (mesa: Mesa, area: Zona) => void
}

/**
 * Offers an area for each table that has none. The selector's value stays undefined because a
 * choice is stored at once and not held here; the row goes away when the new reading shows the
 * table with an area.
 */
function MesasSinAsignar({ mesas, areas, onAsignar }: MesasSinAsignarProps) {
  if (mesas.length === 0) {
    return <p className="text-sm text-muted-foreground">Todas las mesas están asignadas</p>
  }
  return (
    <ul className="grid gap-2 sm:grid-cols-2">
      {mesas.map((mesa) => (
        <li key={mesa.id} className="flex items-center gap-3">
          <Insignia className="tabular-nums">Mesa {mesa.table_number}</Insignia>
          <Selector
            aria-label={`Área de la mesa ${mesa.table_number}`}
            placeholder="Asignar"
            valor={undefined}
            opciones={areas.map(({ id, name }) => ({ valor: id, etiqueta: name }))}
            onCambio={(elegida) => {
              // The selector gives back an id, but the table's new place is worked out from the
              // area's position, so the whole area is needed. An id that is not in the list does
              // nothing.
              const area = areas.find(({ id }) => id === elegida)
              if (area) onAsignar(mesa, area)
            }}
          />
        </li>
      ))}
    </ul>
  )
}
