/*
 * Shows the tables of the current branch by area and lets the waiter open one area as a plan. The
 * areas come from a reading that a subscription repeats when they change; the tables, the open
 * orders and the kitchen's state come in as props. From these and the connection, one inner
 * function picks what stands in the room's place: a notice, a skeleton, the cards of the areas or
 * the plan of one. The open area and the zoom are state of the outer component, which hands both
 * down.
 */
import { Map as Mapa } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { leerConexion } from '@/core/conexion/conexion.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { cargarZonas } from '@/core/local/zonasGuardadas.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { BotonParaLlevar } from '@/service/croquis/BotonParaLlevar.tsx'
import { MesaEnPlano } from '@/service/croquis/MesaEnPlano.tsx'
import { estadoEnPlano } from '@/service/croquis/mesaOcupada.ts'
import { PlanoDeArea } from '@/service/croquis/PlanoDeArea.tsx'
import { TarjetaArea } from '@/service/croquis/TarjetaArea.tsx'
import type { Zona } from '@/service/croquis/Zona.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { unaParada } from '@/ui/unaParada.ts'

interface CroquisMesasProps {
  readonly mesas: readonly Mesa[]
  readonly activeOrders: readonly PedidoAbierto[]
  /** Nobody knows yet what is ordered: every table would look free. */
  readonly cargando: boolean
  /** Whether the kitchen has finished everything that the table ordered. */
  readonly mesaLista: (id: string) => boolean
  readonly onSelectTable: (mesa: Mesa) => void
  readonly onTakeaway: () => void
  /** What stands below the room, once that is there: it would move away as the areas come. */
  readonly children: ReactNode
}

/** The tables as they stand in the room: first its areas, then one of them. */
export function CroquisMesas({ children, ...props }: CroquisMesasProps) {
  const { currentBranchId } = useBranch()
  const { enLinea } = useConexion()
  // Holds the id and not the area itself, so that the plan is drawn from the newest reading. Null
  // stands for the list of areas.
  const [abierta, setAbierta] = useState<string | null>(null)
  // Kept here and not in the plan, so that the zoom stays as it was when somebody goes back to the
  // areas and opens another.
  const [zoom, setZoom] = useState(1)
  const {
    datos: zonas,
    falla,
    cargar: cargarCroquisVista,
  } = useLectura({
    clave: ['croquis', currentBranchId],
    // A missing result is thrown, so that it counts as a failed reading. An empty list passes as a
    // valid one: it means a branch without areas, which has its own notice below.
    leer: async () => {
      const leidas = await cargarZonas(currentBranchId ?? '', leerConexion())
      if (!leidas) throw new Error('No se pudo leer el croquis')
      return leidas
    },
    activa: currentBranchId !== null,
    recordada: true,
  })
  // Listens to the areas alone. The tables and orders arrive as props, so keeping them fresh is up
  // to the caller.
  useRealtimeSubscription(['floor_plan_areas'], cargarCroquisVista, 'floorplan-tables', {
    filtro: filtroSucursal(currentBranchId),
  })

  // The order of the checks matters. Offline without areas comes first, because the skeleton after
  // it would promise something that cannot arrive. Areas that are already there are still shown
  // without network.
  function salon(): ReactNode {
    if (!zonas && !enLinea) {
      return (
        <EstadoVacio
          icono={Mapa}
          titulo="Este equipo todavía no conoce el croquis"
          texto="Se verá cuando vuelva el internet. Mientras tanto, usa el listado."
        />
      )
    }
    // Both must be there: the areas to draw, and the orders that tell a free table from a taken
    // one.
    if (!zonas || props.cargando) return <AreasPorLlegar onTakeaway={props.onTakeaway} />
    if (!abierta) return <Areas {...props} zonas={zonas} onAbrir={setAbierta} />
    // The area is looked up again at each drawing, so it is undefined once a newer reading no
    // longer has it.
    return (
      <PlanoDeArea
        {...props}
        zona={zonas.find(({ id }) => id === abierta)}
        mesas={props.mesas.filter(({ floor_plan_area_id }) => floor_plan_area_id === abierta)}
        zoom={zoom}
        onZoom={setZoom}
        onVolver={() => setAbierta(null)}
      />
    )
  }

  // Once the areas are there, only the orders are waited for; before that, the wait lasts while
  // there is network. Offline with no areas this is false, so the children show under the notice
  // at once. Online after a failed reading it is still true, and `falla` lets them through.
  const porLlegar = zonas ? props.cargando : enLinea
  return (
    <>
      {salon()}
      {/* Bags wait also where the areas cannot be read. */}
      {(!porLlegar || falla) && children}
    </>
  )
}

/**
 * Takeaway needs neither areas nor orders, so its button works while the rest is loading.
 */
const AreasPorLlegar = ({ onTakeaway }: Pick<CroquisMesasProps, 'onTakeaway'>) => (
  <div className="grid gap-4">
    <BotonParaLlevar onClick={onTakeaway} />
    <div role="status" aria-label="Cargando" className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3">
      <Esqueleto className="h-44 rounded-xl" />
      <Esqueleto className="h-44 rounded-xl" />
    </div>
  </div>
)

interface AreasProps extends Omit<CroquisMesasProps, 'cargando' | 'children'> {
  readonly zonas: readonly Zona[]
  readonly onAbrir: (area: string) => void
}

function Areas({ zonas, mesas, activeOrders, mesaLista, onSelectTable, onTakeaway, onAbrir }: AreasProps) {
  // Takes tables with no area as well as those whose area is not in the reading. With areas A and
  // B, a table of A is left out, while one of C and one with null are both listed.
  const sinArea = mesas.filter(({ floor_plan_area_id }) => !zonas.some(({ id }) => id === floor_plan_area_id))
  return (
    <div className="grid gap-4">
      <BotonParaLlevar onClick={onTakeaway} />
      {zonas.length === 0 ? (
        <EstadoVacio
          icono={Mapa}
          titulo="No hay áreas configuradas"
          texto="Pide al administrador que cree el croquis del restaurante"
        />
      ) : (
        <ul className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3">
          {zonas.map((zona) => (
            <li key={zona.id}>
              <TarjetaArea
                zona={zona}
                mesas={mesas.filter(({ floor_plan_area_id }) => floor_plan_area_id === zona.id)}
                pedidos={activeOrders}
                mesaLista={mesaLista}
                onAbrir={() => onAbrir(zona.id)}
              />
            </li>
          ))}
        </ul>
      )}
      {/* Added in the list of tables: guests sit there whether somebody has drawn them or not. */}
      {sinArea.length > 0 && (
        <section aria-labelledby="sin-area" className="grid gap-2">
          <h2 id="sin-area" className="text-sm font-medium">
            Mesas sin área
          </h2>
          <div ref={unaParada} className="flex flex-wrap gap-2">
            {sinArea.map((mesa) => (
              <MesaEnPlano
                key={mesa.id}
                mesa={mesa}
                estado={estadoEnPlano(mesa, activeOrders, mesaLista)}
                onElegir={() => onSelectTable(mesa)}
              />
            ))}
          </div>
        </section>
      )}
    </div>
  )
}
