/*
 * Shows the open accounts as a scrolling row of buttons, followed by one button for the tables and
 * one for the whole list. The account of the order just sent is taken out of the sorted row and
 * stands beside it until the row is scrolled. Each account's button works out its wait, colours
 * and amount from the account and a clock shared by the row. Nothing is charged here: a press goes
 * to the callbacks that the parent passes in.
 */
import { Bike, CircleCheck, Globe, LayoutGrid, ListOrdered } from 'lucide-react'
import { useState } from 'react'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { minutosDesde } from '@/core/fechas/minutosDesde.ts'
import { useArrastre } from '@/pos/catalogo/useArrastre.ts'
import { decirCobroAnterior } from '@/pos/cobro/cobroAnterior.ts'
import { etiquetaCuenta, porAntiguedad, porCobrar } from '@/pos/cuentas/agruparCuentas.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { Button } from '@/ui/Button.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { variosRef } from '@/ui/variosRef.ts'

/**
 * Minutes of waiting from which an account can be marked as late; 45 itself counts.
 */
const TARDE_MIN = 45

/**
 * Joined once outside the component, so that React gets the same ref on each render and does not
 * detach and attach the row again.
 */
const enFila = variosRef(mostrarQueSigue, reposarLoMovido)

interface BarraCuentasAbiertasProps {
  readonly cuentas: readonly CuentaAbierta[]
  /**
   * Only changes the words that stand in for the row while `cuentas` is empty.
   */
  readonly cargando: boolean
  /** The order that was just sent from here: its account stays in sight, however many people wait before it. */
  readonly recienEnviado: string | null
  readonly onCobrar: (cuenta: CuentaAbierta) => void
  readonly onTodas: () => void
  readonly onMesas: () => void
}

/** The open accounts in the order in which people wait, a press away from being charged. */
export function BarraCuentasAbiertas({
  cuentas,
  cargando,
  recienEnviado,
  onCobrar,
  onTodas,
  onMesas,
}: BarraCuentasAbiertasProps) {
  // One clock for the whole row, so that all accounts count their minutes up to the same moment.
  const ahora = useAhora(30_000)
  const arrastre = useArrastre()
  // The account that was just sent keeps a place beside the row until somebody scrolls that: whoever looks for another
  // one needs the room, on a phone all of it.
  const [movidaTras, setMovidaTras] = useState<string | null>(null)
  // The state holds the order after which the row was scrolled, not a yes or no. Scrolling after
  // 'a' was sent stores 'a'; once 'b' is sent the two differ, and its account is pinned without
  // any reset.
  const aLaVista = movidaTras === recienEnviado ? null : recienEnviado
  // An account can hold several orders, so the one that contains the sent order is looked for. If
  // none does, all accounts stay in the row.
  const reciente = cuentas.find(({ orders }) => orders.some(({ id }) => id === aLaVista))
  // Called as a plain function: a component defined in here would be a new type on each render,
  // and its button would be mounted anew.
  const ficha = (cuenta: CuentaAbierta) => <FichaCuenta cuenta={cuenta} ahora={ahora} onCobrar={onCobrar} />
  // In the row below, `filter` makes a new array, so the `sort` after it leaves the `cuentas` prop
  // in its own order.
  return (
    <section
      data-cuentas-abiertas
      aria-label="Cuentas abiertas"
      className="flex items-center gap-2 border-b bg-card px-3 py-2 max-[17rem]:flex-wrap"
    >
      {cuentas.length === 0 ? (
        <p className="flex min-h-14 flex-1 items-center px-1 text-sm text-muted-foreground">
          {cargando ? 'Cargando cuentas…' : 'Sin cuentas abiertas'}
        </p>
      ) : (
        <div ref={unaParada} className="contents">
          <ul
            ref={enFila}
            className="flex min-w-0 flex-1 gap-2 overflow-x-auto py-0.5 [scrollbar-width:none]"
            onScroll={() => setMovidaTras(recienEnviado)}
            {...arrastre}
          >
            {cuentas
              .filter((cuenta) => cuenta !== reciente)
              .sort(porAntiguedad)
              .map((cuenta) => (
                <li key={cuenta.key} className="shrink-0">
                  {ficha(cuenta)}
                </li>
              ))}
          </ul>
          {reciente && <div className="shrink-0 rounded-xl ring-2 ring-enfasis">{ficha(reciente)}</div>}
        </div>
      )}
      <Button variant="outline" onClick={onMesas} aria-label="Mesas" className="max-md:size-11 max-md:px-0">
        <LayoutGrid aria-hidden />
        <span className="max-md:hidden">Mesas</span>
      </Button>
      <Button variant="outline" onClick={onTodas} className="max-md:px-3">
        <ListOrdered aria-hidden className="max-md:hidden" />
        Todas{cuentas.length > 0 && ` (${cuentas.length})`}
      </Button>
    </section>
  )
}

interface FichaCuentaProps {
  readonly cuenta: CuentaAbierta
  readonly ahora: number
  readonly onCobrar: (cuenta: CuentaAbierta) => void
}

function FichaCuenta({ cuenta, ahora, onCobrar }: FichaCuentaProps) {
  const minutos = minutosDesde(cuenta.oldestOrderDate, ahora)
  // An address is enough to show the bicycle, whatever the order type says, and the bicycle takes
  // the place of the web sign.
  const aDomicilio = cuenta.orderType === 'delivery' || Boolean(cuenta.customerAddress)
  // Only an unpaid account without a table number, not from the web and not all ready, can be
  // late. At 44 minutes it looks plain, at 45 it is marked.
  const esperaMucho =
    !cuenta.allReady &&
    !cuenta.tableNumber &&
    cuenta.source !== 'web' &&
    !cuenta.paidOnline &&
    minutos >= TARDE_MIN
  // Taken from the first order alone; when it is missing or 0, the text leaves it out.
  const personas = cuenta.orders[0]?.guests
  const cobroAnterior = decirCobroAnterior(cuenta)
  // Words about an earlier charge come first, then 'pagado', and only then the amount to charge.
  const monto = cobroAnterior ?? (cuenta.paidOnline ? 'pagado' : formatearMoneda(porCobrar(cuenta), 'corto'))

  return (
    <button
      type="button"
      onClick={() => onCobrar(cuenta)}
      className={unirClases(
        'grid min-h-13 content-center rounded-xl border bg-card px-3 py-1 text-left hover:bg-accent',
        cuenta.allReady && 'border-success/50 bg-success/10',
        esperaMucho && 'border-warning/60 bg-warning/10',
      )}
    >
      <span className="flex items-center gap-1.5 text-sm font-semibold whitespace-nowrap">
        {aDomicilio ? (
          <Bike aria-label="A domicilio" className="size-3.5 text-muted-foreground" />
        ) : (
          cuenta.source === 'web' && <Globe aria-label="Web" className="size-3.5 text-muted-foreground" />
        )}
        {etiquetaCuenta(cuenta)}
        {cuenta.allReady && <CircleCheck aria-label="Listo" className="size-4 text-success" />}
      </span>
      <span className="text-xs whitespace-nowrap text-muted-foreground tabular-nums">
        {minutos} min ·{' '}
        <span className={cobroAnterior ? 'font-semibold text-warning' : undefined}>{monto}</span>
        {personas ? ` · ${personas} pers` : ''}
      </span>
    </button>
  )
}
