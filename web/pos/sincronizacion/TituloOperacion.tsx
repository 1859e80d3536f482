import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { horaDelEquipo } from '@/core/fechas/horaDelEquipo.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { describirOperacion } from '@/pos/offline/describirOperacion.ts'
import { Insignia } from '@/ui/Insignia.tsx'

/** What was done at the till, when, and for how much. */
export function TituloOperacion({ op }: { readonly op: OperacionCola }) {
  const { titulo, ticket, monto } = describirOperacion(op)
  return (
    <div className="flex items-baseline justify-between gap-3">
      <p className="min-w-0">
        <span className="font-medium text-pretty">{titulo}</span>{' '}
        {ticket && <Insignia className="tabular-nums">{ticket}</Insignia>}{' '}
        <span className="text-sm whitespace-nowrap text-muted-foreground tabular-nums">
          {horaDelEquipo(op.client_ts)}
        </span>
      </p>
      {monto !== null && <p className="font-semibold tabular-nums">{formatearImporte(monto)}</p>}
    </div>
  )
}
