/*
 * Renders customers as rows that look like a table where the list is wide and like stacked cards
 * where it is narrow. The layout follows the width of the list's own container, not of the window.
 * The rows change nothing themselves: opening, history, editing and deleting are passed up with
 * the customer they concern.
 */
import { History, Pencil, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { enlaceDeLlamada, formatearTelefono } from '@/core/texto/telefono.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { diasDesdeUltimoPedido } from '@/ordering/clientes/diasDesdeUltimoPedido.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * The list gathers these with a rest parameter and spreads them into each row untouched, so a new
 * action has to be added here and in FilaCliente, but not in ListaClientes.
 */
interface AccionesDeCliente {
  readonly onAbrir: (cliente: Cliente) => void
  readonly onHistorial: (cliente: Cliente) => void
  readonly onEditar: (cliente: Cliente) => void
  readonly onEliminar: (cliente: Cliente) => void
}

interface ListaClientesProps extends AccionesDeCliente {
  readonly clientes: readonly Cliente[]
  /**
   * Milliseconds since the epoch, as Date.parse gives them. One value serves the whole list, so
   * all rows count their days from the same moment.
   */
  readonly ahora: number
}

const COLUMNAS = '@3xl:grid-cols-[minmax(0,1fr)_8rem_4.5rem_5.5rem_4.5rem_8.25rem] @3xl:gap-x-3'

export function ListaClientes({ clientes, ahora, ...acciones }: ListaClientesProps) {
  return (
    <div className="@container rounded-xl border bg-card">
      <div
        aria-hidden
        className={unirClases(
          'hidden border-b px-4 py-2.5 text-xs font-medium text-muted-foreground @3xl:grid',
          COLUMNAS,
        )}
      >
        <span>Cliente</span>
        <span>Teléfono</span>
        <span className="text-right">Pedidos</span>
        <span className="text-right">Gastado</span>
        <span className="text-right">Último</span>
      </div>
      <ul className="divide-y">
        {clientes.map((cliente) => (
          <FilaCliente key={cliente.id} cliente={cliente} ahora={ahora} {...acciones} />
        ))}
      </ul>
    </div>
  )
}

interface FilaClienteProps extends AccionesDeCliente {
  readonly cliente: Cliente
  readonly ahora: number
}

function FilaCliente({ cliente, ahora, onAbrir, onHistorial, onEditar, onEliminar }: FilaClienteProps) {
  const { name, phone, source, stats } = cliente
  // Counts whole spans of 24 hours, not calendar days: 10 hours give 0 and read "Hoy", 30 hours
  // give 1 and read "1 d". An order stamped slightly after ahora gives -1, which the <= 0 below
  // also turns into "Hoy". Null, for no orders, becomes a dash.
  const dias = diasDesdeUltimoPedido(stats.lastOrderDate, ahora)
  // The li is positioned so that the name button's after:inset-0 stretches over this row and no
  // further. The phone link and the block of buttons are positioned too and come later in the
  // document, which puts them above that layer; without `relative` a press on them would open the
  // customer.
  return (
    <li
      className={unirClases(
        `relative grid grid-cols-[minmax(0,1fr)_auto] items-center gap-x-2 py-1.5 pr-2 pl-4 text-sm
         hover:bg-accent/50 @3xl:pr-4`,
        COLUMNAS,
      )}
    >
      <p className="flex min-w-0 items-center gap-2 pt-1 text-base font-medium @3xl:pt-0 @3xl:text-sm">
        {/* The whole row opens the customer; what else can be pressed in it lies above. */}
        <button
          type="button"
          onClick={() => onAbrir(cliente)}
          className="text-left wrap-anywhere after:absolute after:inset-0"
        >
          {name}
        </button>
        <Insignia>{source === 'web' ? 'Web' : source === 'caja' ? 'Caja' : 'Delivery'}</Insignia>
      </p>
      <p className="flex items-center text-muted-foreground @max-3xl:col-start-1 @max-3xl:row-start-2 @max-3xl:h-6">
        <a
          href={enlaceDeLlamada(phone)}
          className="relative flex min-h-11 items-center tabular-nums hover:underline"
        >
          {formatearTelefono(phone)}
        </a>
      </p>
      <dl className="col-span-full row-start-3 flex flex-wrap gap-x-4 pb-1 @3xl:contents">
        <Cifra nombre="Pedidos">{stats.totalOrders}</Cifra>
        <Cifra nombre="Gastado">{formatearMoneda(stats.totalSpent, 'lista')}</Cifra>
        <Cifra nombre="Último">{dias === null ? '—' : dias <= 0 ? 'Hoy' : `${dias} d`}</Cifra>
      </dl>
      <div className="relative flex justify-end [&_button]:text-muted-foreground @max-3xl:col-start-2 @max-3xl:row-span-2 @max-3xl:row-start-1">
        <BotonIcono
          icono={History}
          title="Historial de pedidos"
          etiqueta={`Historial de pedidos de ${name}`}
          onClick={() => onHistorial(cliente)}
        />
        <BotonIcono
          icono={Pencil}
          title="Editar"
          etiqueta={`Editar ${name}`}
          onClick={() => onEditar(cliente)}
        />
        <BotonIcono
          icono={Trash2}
          title="Eliminar"
          etiqueta={`Eliminar ${name}`}
          onClick={() => onEliminar(cliente)}
        />
      </div>
    </li>
  )
}

/** On a phone the figure has its name beside it; elsewhere it stands below it, at the head of the list. */
function Cifra({ nombre, children }: { readonly nombre: string; readonly children: ReactNode }) {
  // In the wide layout the name is hidden from sight but kept for screen readers, because the
  // visible heading is aria-hidden. The surrounding dl becomes `contents` there, so each figure is
  // a grid cell of the row.
  return (
    <div className="flex gap-1.5 @3xl:justify-end">
      <dt className="text-muted-foreground @3xl:sr-only">{nombre}</dt>
      <dd className="font-medium tabular-nums">{children}</dd>
    </div>
  )
}
