import { useIsFetching } from '@tanstack/react-query'
import { LayoutGrid } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import type { Fila } from '@/core/backend/Fila.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { haceCuanto } from '@/core/fechas/haceCuanto.ts'
import { estadosDeMesa } from '@/core/pedidos/estadosDePedido.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { porCobrar } from '@/pos/cuentas/agruparCuentas.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { claveDeMesas, useMesas } from '@/pos/mesas/useMesas.ts'
import type { MesaElegida } from '@/pos/ticket/Ticket.ts'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { unaParada } from '@/ui/unaParada.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { useEnSuLugar } from '@/ui/useEnSuLugar.ts'

type Mesa = Fila<'restaurant_tables'>

interface DialogoMesasProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  readonly onSelectTable: (mesa: MesaElegida) => void
  /** The open accounts tell which tables are taken; the tables' own state may lag behind. */
  readonly pendingAccounts: readonly CuentaAbierta[]
}

/** The branch's tables, taken and free, to pick one from. */
export function DialogoMesas({ abierto, ...resto }: DialogoMesasProps) {
  return abierto && <ViendoMesas {...resto} />
}

function ViendoMesas({ onCerrar, onSelectTable, pendingAccounts }: Omit<DialogoMesasProps, 'abierto'>) {
  const { currentBranchId } = useBranch()
  const { mesas, isPending } = useMesas(currentBranchId)
  const enSuLugar = useEnSuLugar(pendingAccounts, ({ key }) => key)
  const cuentas = new Map(enSuLugar.map((cuenta) => [cuenta.fila.tableId, cuenta]))
  const alDia = useReleidas(currentBranchId)
  // What the device remembers of a table's state is from before its guests paid.
  const estadoDe = ({ id, status }: Mesa) =>
    (cuentas.get(id)?.sigue ?? (alDia && status === 'ocupada')) ? 'ocupada' : 'libre'
  // Once they have been read each table stays where it is, whoever comes or pays meanwhile.
  const [leidas, setLeidas] = useState<ReadonlyMap<string, keyof typeof estadosDeMesa> | null>(null)
  if (alDia && !leidas) setLeidas(new Map(mesas.map((mesa) => [mesa.id, estadoDe(mesa)])))
  const grupoDe = (mesa: Mesa) => leidas?.get(mesa.id) ?? estadoDe(mesa)
  const ocupadas = mesas.filter((mesa) => grupoDe(mesa) === 'ocupada')
  const libres = mesas.filter(
    (mesa) => grupoDe(mesa) === 'libre' && ['libre', 'ocupada'].includes(mesa.status),
  )

  const ficha = (mesa: Mesa) => {
    const { etiqueta, tono } = estadosDeMesa[estadoDe(mesa)]
    const cuenta = grupoDe(mesa) === 'ocupada' && cuentas.get(mesa.id)?.fila
    return (
      <li key={mesa.id}>
        <button
          type="button"
          onClick={() => {
            onSelectTable({ id: mesa.id, numero: mesa.table_number })
            onCerrar()
          }}
          className="grid size-full min-h-15 grid-cols-1 content-center gap-0.5 rounded-xl border px-2.5 py-2 text-left text-xs text-muted-foreground tabular-nums hover:bg-accent"
        >
          <span className="flex flex-wrap items-center justify-between gap-x-1">
            <span className="text-base font-semibold whitespace-nowrap text-foreground">
              Mesa {mesa.table_number}
            </span>
            <Insignia tono={tono}>{etiqueta}</Insignia>
          </span>
          {cuenta ? (
            // Keeps its room when the guests have paid: the tables below would move.
            <span className={unirClases('grid', estadoDe(mesa) === 'libre' && 'invisible')}>
              <span>{haceCuanto(cuenta.oldestOrderDate)}</span>
              <span className="flex flex-wrap items-baseline justify-between gap-x-1">
                {cuantos(cuenta.itemsCount, 'producto')}
                <span className="text-sm font-semibold text-foreground">
                  {formatearImporte(porCobrar(cuenta))}
                </span>
              </span>
            </span>
          ) : (
            mesa.capacity > 0 && <span>Capacidad: {mesa.capacity}</span>
          )}
        </button>
      </li>
    )
  }

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo="Ver Mesas"
      descripcion={
        mesas.length > 0 && (
          <Insignia className="tabular-nums">
            {cuantos(mesas.filter((mesa) => estadoDe(mesa) === 'ocupada').length, 'ocupada')} / {mesas.length}{' '}
            total
          </Insignia>
        )
      }
      ancho="grande"
    >
      {isPending ? (
        <div role="status" aria-label="Cargando" className="grid grid-cols-2 gap-2 sm:grid-cols-4">
          {['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'].map((lugar) => (
            <Esqueleto key={lugar} className="h-15 rounded-xl" />
          ))}
        </div>
      ) : mesas.length === 0 ? (
        <EstadoVacio
          icono={LayoutGrid}
          titulo="Sin mesas configuradas"
          texto="Un administrador las agrega en Mesas"
        />
      ) : (
        <div className="grid gap-6 pt-2">
          <Grupo titulo="Mesas Ocupadas" cuantas={ocupadas.length}>
            {ocupadas.map(ficha)}
          </Grupo>
          <Grupo titulo="Mesas Disponibles" cuantas={libres.length}>
            {libres.map(ficha)}
          </Grupo>
        </div>
      )}
    </Dialogo>
  )
}

/** Whether the tables have been read since this opened: before, they stand there as the device remembers them. */
function useReleidas(branchId: string | null): boolean {
  const leyendo = useIsFetching({ queryKey: claveDeMesas(branchId) }) > 0
  const [empezo, setEmpezo] = useState(false)
  if (leyendo && !empezo) setEmpezo(true)
  return empezo && !leyendo
}

interface GrupoProps {
  readonly titulo: string
  readonly cuantas: number
  readonly children: ReactNode
}

function Grupo({ titulo, cuantas, children }: GrupoProps) {
  if (cuantas === 0) return null
  return (
    <section className="grid gap-2">
      <h3 className="font-semibold">
        {titulo} <span className="font-normal text-muted-foreground tabular-nums">({cuantas})</span>
      </h3>
      <ul ref={unaParada} className="grid grid-cols-[repeat(auto-fill,minmax(10rem,1fr))] gap-2">
        {children}
      </ul>
    </section>
  )
}
