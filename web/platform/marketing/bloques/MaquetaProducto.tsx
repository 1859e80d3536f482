/*
 * Draws a still picture of the product out of plain markup: a browser window with an open bill,
 * the kitchen's orders and a bar chart, and a card for a new online order over its corner. The
 * constants at the top feed the three panels, and only the total is worked out from them. There is
 * no state and nothing to press, and the one thing taken from outside is the root domain in the
 * address bar.
 */
import { clsx } from 'clsx'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'

/**
 * `precio` is for one piece. `platillo` is also the React key of its row, so no two rows may share
 * a name.
 */
const CUENTA = [
  { cantidad: 2, platillo: 'Hamburguesa de la casa', precio: 189 },
  { cantidad: 1, platillo: 'Papas gajo', precio: 69 },
  { cantidad: 2, platillo: 'Limonada mineral', precio: 45 },
]
/**
 * 2 × 189 + 1 × 69 + 2 × 45 = 537, shown as $537.00; it follows the rows above when they change.
 */
const TOTAL = CUENTA.reduce((suma, { cantidad, precio }) => suma + cantidad * precio, 0)

/**
 * `punto` holds a whole class name, because Tailwind finds classes by reading the source and would
 * miss one put together from pieces. `orden` is the key.
 */
const EN_COCINA = [
  { orden: 'Orden #128', tiempo: '04:12', punto: 'bg-emerald-500' },
  { orden: 'Orden #129', tiempo: '09:47', punto: 'bg-amber-400' },
  { orden: 'Domicilio #130', tiempo: '01:05', punto: 'bg-emerald-500' },
]

/**
 * Bar heights in percent of the chart, not amounts of money: keep them at 100 or below. Each is
 * also its bar's key, so no value may come twice.
 */
const VENTAS = [38, 52, 44, 70, 62, 88, 96]

/** The till, the kitchen and the week in one picture, which is drawn and never shows anybody's figures. */
export function MaquetaProducto() {
  // `role="img"` makes all this one picture for a screen reader, which reads the label instead of
  // the texts inside; change the label when the panels change. The card of the new order stands
  // outside the window because `overflow-hidden` would cut it off.
  return (
    <div
      role="img"
      aria-label="Ejemplo de la pantalla de Tavrix: una mesa abierta en caja, órdenes en cocina y las ventas de la semana"
      className="relative select-none sm:pb-12"
    >
      <div className="overflow-hidden rounded-2xl bg-white shadow-2xl shadow-noche/25 ring-1 ring-noche/10">
        <div className="flex items-center gap-1.5 border-border border-b bg-niebla px-4 py-2.5">
          {['bg-premio/70', 'bg-amber-400', 'bg-emerald-500'].map((color) => (
            <span key={color} className={clsx('size-2.5 rounded-full', color)} />
          ))}
          <span className="ml-3 truncate rounded-full bg-white px-3 py-1 text-muted-foreground text-xs">
            turestaurante.{dominioRaiz()}/pos
          </span>
        </div>
        <div className="grid grid-cols-[minmax(0,1.6fr)_minmax(0,1fr)] sm:grid-cols-[minmax(0,1.35fr)_minmax(0,1fr)]">
          <CuentaAbierta />
          <Cocina />
        </div>
        <VentasDeLaSemana />
      </div>
      <div className="absolute bottom-0 -left-5 hidden items-center gap-3 rounded-2xl bg-white py-3 pr-5 pl-3 shadow-noche/25 shadow-xl ring-1 ring-noche/5 sm:flex">
        <span className="grid size-10 place-content-center rounded-xl bg-brasa font-bold text-lg text-noche">
          #
        </span>
        <span className="text-sm leading-tight">
          <strong className="block">Nuevo pedido en línea</strong>
          <span className="text-muted-foreground text-xs">Llegó de tu página y ya está en cocina</span>
        </span>
      </div>
    </div>
  )
}

/**
 * The `$` before a brace is plain text in JSX, so the row of two at 45 reads $90. The first way to
 * pay is coloured as if chosen.
 */
function CuentaAbierta() {
  return (
    <div className="p-3 sm:p-5">
      <div className="flex items-center justify-between gap-2">
        <strong className="whitespace-nowrap text-sm sm:text-base">Mesa 7 · Terraza</strong>
        <span className="rounded-full bg-emerald-100 px-2 py-0.5 font-medium text-[0.6875rem] text-emerald-900">
          Abierta
        </span>
      </div>
      <div className="mt-3 space-y-2 text-[0.6875rem] sm:text-sm">
        {CUENTA.map(({ cantidad, platillo, precio }) => (
          <div key={platillo} className="flex gap-1.5 tabular-nums sm:gap-2">
            <span className="text-muted-foreground">{cantidad}×</span>
            <span className="min-w-0 flex-1 truncate">{platillo}</span>
            <span>${cantidad * precio}</span>
          </div>
        ))}
      </div>
      <div className="mt-3 flex items-baseline justify-between border-border border-t border-dashed pt-3">
        <span className="text-muted-foreground text-sm">Total</span>
        <span className="font-bold font-display text-2xl tabular-nums sm:text-3xl">${TOTAL.toFixed(2)}</span>
      </div>
      <div className="mt-3 grid grid-cols-3 gap-1.5 text-center font-semibold text-[0.6875rem] sm:text-xs">
        {['Efectivo', 'Tarjeta', 'Dividir'].map((forma, lugar) => (
          <span
            key={forma}
            className={clsx('rounded-lg py-2.5', lugar === 0 ? 'bg-brasa text-noche' : 'bg-niebla')}
          >
            {forma}
          </span>
        ))}
      </div>
    </div>
  )
}

/**
 * The times are fixed texts and do not run.
 */
function Cocina() {
  return (
    <div className="space-y-2 border-border border-l bg-niebla p-2.5 sm:p-4">
      {EN_COCINA.map(({ orden, tiempo, punto }) => (
        <div key={orden} className="rounded-xl bg-white p-2.5 shadow-sm sm:p-3">
          <span className="block truncate font-medium text-[0.6875rem] sm:text-xs">{orden}</span>
          <span className="mt-1 flex items-center gap-2 font-semibold text-base tabular-nums sm:text-lg">
            <span className={clsx('size-2 rounded-full', punto)} />
            {tiempo}
          </span>
        </div>
      ))}
    </div>
  )
}

/**
 * The height is an inline style, since it comes from a value and not from a class. The last bar,
 * index 6 of 7, gets the strong colour.
 */
function VentasDeLaSemana() {
  return (
    <div className="flex items-end justify-between gap-6 bg-noche px-5 pt-4 pb-5 text-white">
      <span className="text-sm leading-tight">
        <strong className="block">Ventas de la semana</strong>
        <span className="text-white/70 text-xs">Todas tus sucursales</span>
      </span>
      <span className="flex h-14 flex-1 items-end justify-end gap-1.5 sm:gap-2">
        {VENTAS.map((alto, dia) => (
          <span
            key={alto}
            style={{ height: `${alto}%` }}
            className={clsx(
              'w-full max-w-6 rounded-t-sm',
              dia === VENTAS.length - 1 ? 'bg-brasa' : 'bg-white/25',
            )}
          />
        ))}
      </span>
    </div>
  )
}
