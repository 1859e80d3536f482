/*
 * Lists movements of a member's balance in the order given, each with its kind, order number, day,
 * note and signed amount.
 */
import { formatearCambio } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import type { FichaDelClub } from '@/site/cliente/Cliente.ts'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * Labels by the tipo that the backend sends. A kind without an entry here is shown under its raw
 * name.
 */
const MOVIMIENTOS: Readonly<Record<string, string>> = {
  gana: 'Cashback',
  usa: 'Usaste saldo',
  bono: 'Bono',
  vence: 'Venció',
  ajuste: 'Ajuste',
  reverso: 'Pedido cancelado',
}
/**
 * The cut keeps the front of the list: of 12 movements the last 2 are left out, so the order they
 * arrive in decides which are seen.
 */
const VISIBLES = 10

/**
 * The note of a 'gana' movement is not shown, and an amount of 0 is coloured like a gain.
 */
export function MovimientosClub({ movimientos }: Pick<FichaDelClub, 'movimientos'>) {
  return (
    <section className="sitio-tarjeta p-5 sm:p-6">
      <h2 className="sitio-h mb-2 text-xl">Movimientos</h2>
      <ul className="divide-y">
        {movimientos.slice(0, VISIBLES).map(({ created_at, tipo, monto, nota, order_number }, lugar) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two rounds that were paid together may have earned the same
          <li key={lugar} className="flex items-center justify-between gap-4 py-3">
            <div className="min-w-0">
              <p className="font-medium">
                {MOVIMIENTOS[tipo] ?? tipo}
                {order_number && ` · #${order_number}`}
              </p>
              <p className="text-sm wrap-anywhere text-muted-foreground">
                {formatearFecha(created_at, { day: 'numeric', month: 'short' })}
                {nota && tipo !== 'gana' && ` · ${nota}`}
              </p>
            </div>
            <span className={unirClases('font-semibold tabular-nums', monto >= 0 && 'text-success')}>
              {formatearCambio(monto)}
            </span>
          </li>
        ))}
      </ul>
    </section>
  )
}
