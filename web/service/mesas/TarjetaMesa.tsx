/*
 * Draws one table as a card whose main surface opens it for ordering, with smaller controls beside
 * or above that surface. It holds no state: the grid supplies the table's state, first order,
 * usage and permitted actions, and presses go back through `onAbrir` and `onAccion`. Much of the
 * layout serves to keep cards from moving while figures load or guests are seated.
 */
import {
  ArrowRightLeft,
  EllipsisVertical,
  type LucideIcon,
  Pencil,
  ReceiptText,
  Trash2,
  Users,
  X,
} from 'lucide-react'
import type { ComponentProps } from 'react'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import type { AccionDeMesa } from '@/service/mesas/accionesDeMesa.ts'
import { EstadoEnSala, tarjetaEnSala } from '@/service/mesas/EstadoEnSala.tsx'
import type { EstadoMesa } from '@/service/mesas/estadoDeMesa.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { tiempoCuentaAbierta } from '@/service/mesas/tiempoCuentaAbierta.ts'
import type { OcupacionMesa } from '@/service/ocupacion/ocupacionDeMesas.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Menu, MenuContenido, MenuDisparador, MenuItem } from '@/ui/Menu.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TarjetaMesaProps {
  readonly mesa: Mesa
  readonly estado: EstadoMesa
  /** The account's first order. */
  readonly pedido: PedidoAbierto | undefined
  /**
   * Comes from the grid, so that all cards measure their time from the same moment.
   */
  readonly ahora: number
  /** Null while it is being read: its line is there, so that the tables below stay where they are. */
  readonly uso: Pick<OcupacionMesa, 'orderCount' | 'percentage'> | null | undefined
  /**
   * Decides which controls are drawn. 'transferir' and 'cancelar' have an effect only together
   * with 'mostrarCuenta', whose check encloses theirs.
   */
  readonly acciones: ReadonlySet<AccionDeMesa>
  readonly onAbrir: () => void
  /**
   * 'eliminar' is not among the `acciones`: the menu offers it wherever 'editar' is allowed.
   */
  readonly onAccion: (accion: AccionDeMesa | 'eliminar') => void
}

/** A table: what state it is in, and a press away from ordering. */
export function TarjetaMesa({
  mesa,
  estado,
  pedido,
  ahora,
  uso,
  acciones,
  onAbrir,
  onAccion,
}: TarjetaMesaProps) {
  // A table without orders passes undefined here; the time is drawn only if the result is not
  // empty.
  const abierta = tiempoCuentaAbierta(pedido?.created_at, ahora)
  // The controls are siblings of the large button, not children: HTML allows no button inside
  // another, and a press on a control must not open the table as well. The menu's button is placed
  // against the `relative` list item and lies over its corner. Three guests at a table for four
  // read '3/4'; with zero or unknown guests the capacity stands alone. For `uso`, undefined leaves
  // the line out, null fills it with a no-break space that keeps its height, and a count of zero
  // reads 'Sin pedidos'.
  return (
    <li
      className={unirClases(
        // Keeps cards that are out of sight from costing time when something opens above all of them. From the first moment on,
        // each would begin with a height that is not its own, and push those below it away.
        'relative flex overflow-hidden rounded-xl border [contain-intrinsic-size:auto_6rem] in-data-asentada:[content-visibility:auto]',
        tarjetaEnSala[estado],
      )}
    >
      <button
        type="button"
        onClick={onAbrir}
        className={unirClases(
          'grid min-w-0 flex-1 content-start gap-1 py-2.5 pl-3 text-left max-md:gap-0.5 max-md:py-2 select-none hover:bg-accent focus-visible:-outline-offset-2 active:bg-accent',
          // As tall as with guests: when a colleague seats some, the tables below stay under the thumb.
          uso === undefined ? 'min-h-24 max-md:min-h-22' : 'min-h-34',
        )}
      >
        <span className="font-display text-lg/tight font-semibold whitespace-nowrap tabular-nums">
          Mesa {mesa.table_number}
        </span>
        <span className="flex flex-wrap items-center gap-x-3 gap-y-0.5">
          <EstadoEnSala estado={estado} />
          <span className="flex flex-wrap gap-x-2 text-sm text-muted-foreground tabular-nums">
            <span
              title={pedido?.guests ? 'Personas en la mesa / capacidad' : 'Capacidad'}
              className="flex items-center gap-1"
            >
              <Users aria-hidden className="size-4" />
              {pedido?.guests ? `${pedido.guests}/${mesa.capacity}` : mesa.capacity}
            </span>
            {abierta && <span title="Tiempo con la cuenta abierta">{abierta}</span>}
          </span>
        </span>
        {uso !== undefined && (
          <span
            title="Pedidos pagados en esta mesa en los últimos 30 días y su parte del total"
            className="text-xs text-muted-foreground tabular-nums"
          >
            {!uso
              ? '\u00a0'
              : uso.orderCount > 0
                ? `${cuantos(uso.orderCount, 'pedido')} · ${uso.percentage} %`
                : 'Sin pedidos'}
          </span>
        )}
      </button>
      {acciones.has('mostrarCuenta') && (
        <div className="flex w-11 flex-col divide-y border-l">
          <Control
            icono={ReceiptText}
            title="Mostrar cuenta al cliente"
            aria-label={`Mostrar cuenta de la mesa ${mesa.table_number}`}
            onClick={() => onAccion('mostrarCuenta')}
          />
          {acciones.has('transferir') && (
            <Control
              icono={ArrowRightLeft}
              title="Transferir a otra mesa"
              aria-label={`Transferir a otra mesa la cuenta de la mesa ${mesa.table_number}`}
              onClick={() => onAccion('transferir')}
            />
          )}
          {acciones.has('cancelar') && (
            <Control
              icono={X}
              title="Cancelar pedido"
              aria-label={`Cancelar pedido de la mesa ${mesa.table_number}`}
              className="text-destructive"
              onClick={() => onAccion('cancelar')}
            />
          )}
        </div>
      )}
      {acciones.has('editar') && (
        <Menu>
          <MenuDisparador asChild>
            <BotonIcono
              icono={EllipsisVertical}
              title="Opciones"
              etiqueta={`Opciones de la mesa ${mesa.table_number}`}
              className="absolute top-0 right-0 text-muted-foreground"
            />
          </MenuDisparador>
          <MenuContenido>
            <MenuItem onSelect={() => onAccion('editar')}>
              <Pencil aria-hidden />
              Editar
            </MenuItem>
            <MenuItem onSelect={() => onAccion('eliminar')}>
              <Trash2 aria-hidden />
              Eliminar
            </MenuItem>
          </MenuContenido>
        </Menu>
      )}
    </li>
  )
}

/**
 * One icon button of the card's side column. `icono` is renamed with a capital because JSX takes a
 * lowercase tag for an HTML element. `className` is taken out of the rest so that it joins the
 * base classes; left in, the spread would replace them.
 */
function Control({
  icono: Icono,
  className,
  ...resto
}: ComponentProps<'button'> & { readonly icono: LucideIcon }) {
  // The spread comes after `type`, so a caller that passes its own would override it. The icon is
  // hidden from screen readers, so the name has to come from the `aria-label` among the passed
  // props.
  return (
    <button
      type="button"
      className={unirClases(
        // The first does not take the others' room while there is no network: they come back under the finger.
        'grid h-11 place-items-center text-muted-foreground hover:bg-accent hover:text-foreground focus-visible:-outline-offset-2',
        className,
      )}
      {...resto}
    >
      <Icono aria-hidden className="size-5" />
    </button>
  )
}
