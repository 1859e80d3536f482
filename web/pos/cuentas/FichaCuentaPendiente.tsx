/*
 * Draws one account as a card whose main button chooses it, with room below for further actions. A
 * table is headed by its number; any other account by its kinds and order number, followed by the
 * customer's details. The card keeps no state: the time comes in as `ahora`, and the choice goes
 * out through `onElegir`.
 */
import type { ReactNode } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { haceCuanto } from '@/core/fechas/haceCuanto.ts'
import { estadosDePedido } from '@/core/pedidos/estadosDePedido.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'
import { decirCobroAnterior } from '@/pos/cobro/cobroAnterior.ts'
import { porCobrar } from '@/pos/cuentas/agruparCuentas.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { clasesDeCuenta, esDeMesa } from '@/pos/cuentas/filtrosCuenta.ts'
import { ChipEstado, ChipEstadoMapeado } from '@/ui/ChipEstado.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface FichaCuentaPendienteProps {
  readonly cuenta: CuentaAbierta
  readonly ahora: number
  readonly onElegir: () => void
  /** Buttons for what else can be done with the account. */
  readonly children?: ReactNode
}

/** One open account as the list of all shows it: whose it is, how far it is, how much. */
export function FichaCuentaPendiente({ cuenta, ahora, onElegir, children }: FichaCuentaPendienteProps) {
  // An account marked as takeaway is not of a table even if it has a `tableId`, so it shows its
  // order number and customer instead.
  const deMesa = esDeMesa(cuenta)
  // Empty for a plain local order eaten at its table; the row of kinds is then left out.
  const clases = clasesDeCuenta(cuenta).map((clase) => <Insignia key={clase}>{clase}</Insignia>)
  // The further actions stand beside the main button because HTML allows no button within a
  // button; pressing one therefore does not choose the account.
  return (
    <div
      className={unirClases(
        'grid h-full grid-rows-[1fr_auto] overflow-hidden rounded-xl border',
        cuenta.allReady && 'border-success/50 bg-success/8',
      )}
    >
      <button
        type="button"
        onClick={onElegir}
        className="grid content-between gap-1 px-3 py-2.5 text-left hover:bg-foreground/4 focus-visible:-outline-offset-2"
      >
        <span className="flex items-start justify-between gap-3">
          {deMesa ? (
            <span className="text-lg font-semibold">Mesa {cuenta.tableNumber}</span>
          ) : (
            <span className="flex flex-wrap gap-1.5">
              {clases}
              {cuenta.orderNumber && (
                <Insignia className="tabular-nums">Orden #{cuenta.orderNumber}</Insignia>
              )}
            </span>
          )}
          <EstadoDeCuenta cuenta={cuenta} />
        </span>
        {deMesa && clases.length > 0 && <span className="flex flex-wrap gap-1.5">{clases}</span>}
        {!deMesa && <QuienPide cuenta={cuenta} />}
        <span className="flex items-baseline justify-between gap-3">
          <span className="text-sm text-muted-foreground">
            {haceCuanto(cuenta.oldestOrderDate, ahora)} · {cuantos(cuenta.itemsCount, 'producto')}
          </span>
          <span className="text-lg font-semibold tabular-nums">
            {cuenta.paidOnline ? 'Pagado' : formatearMoneda(porCobrar(cuenta))}
          </span>
        </span>
      </button>
      {children && <div className="grid px-3 pb-2.5">{children}</div>}
    </div>
  )
}

/**
 * Shows a single chip, the first that applies: an earlier charge, then a delivery made, then the
 * kitchen's progress.
 */
function EstadoDeCuenta({ cuenta }: { readonly cuenta: CuentaAbierta }) {
  // The phrase begins in lower case, so its first letter is raised here: 'faltan $40' becomes
  // 'Faltan $40'. Null means there is nothing to say, and the next case is tried.
  const cobroAnterior = decirCobroAnterior(cuenta)
  if (cobroAnterior) {
    return (
      <ChipEstado tono="alerta">
        {cobroAnterior[0]?.toUpperCase()}
        {cobroAnterior.slice(1)}
      </ChipEstado>
    )
  }
  // Once delivered, the kitchen's progress no longer matters. An account paid online only has to
  // be closed; any other still has to be charged.
  if (cuenta.entregado) {
    return <ChipEstado tono="marca">Entregado: {cuenta.paidOnline ? 'cerrar' : 'cobrar'}</ChipEstado>
  }
  // One unfinished order keeps the whole account at 'preparando', even if that order's own status
  // is still 'pendiente'.
  return (
    <ChipEstadoMapeado estado={cuenta.allReady ? 'preparado' : 'preparando'} etiquetas={estadosDePedido} />
  )
}

/**
 * The wrapper is drawn even when no detail is known, and `empty:hidden` then keeps it from taking
 * up space. The address appears only for deliveries, though other accounts may carry one too.
 */
function QuienPide({ cuenta }: { readonly cuenta: CuentaAbierta }) {
  const { customerName, customerPhone, customerAddress, orderType } = cuenta
  return (
    <span className="grid gap-0.5 text-sm empty:hidden">
      {customerName && <span className="text-base font-semibold">{customerName}</span>}
      {customerPhone && <span className="tabular-nums">{formatearTelefono(customerPhone)}</span>}
      {orderType === 'delivery' && customerAddress && (
        <span className="line-clamp-2 text-muted-foreground">{customerAddress}</span>
      )}
    </span>
  )
}
