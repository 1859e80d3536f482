/*
 * Reads the additional income of a period from the backend and lists it with its own total and the
 * sum of sales and income. The period and branch given as props form both the query and its cache
 * key. The sales figure comes in ready made and is added just for the last line.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { categoriasIngreso } from '@/finance/montos/categoriasIngreso.ts'
import { Seccion } from '@/ui/Seccion.tsx'

interface OtrosIngresosProps {
  /** `YYYY-MM-DD`, both included. */
  readonly desde: string
  readonly hasta: string
  /** Null for all branches, as in `totalVentas`. */
  readonly branchId: string | null
  /**
   * Enters the closing sum alone: sales of 1000 and incomes of 150 and 50 give 200 as other income
   * and 1200 together.
   */
  readonly totalVentas: number
}

/** What was taken in beside the sales; nothing where there was nothing. */
export function OtrosIngresos({ desde, hasta, branchId, totalVentas }: OtrosIngresosProps) {
  // The key names each value the query filters by. One left out would let the answer for another
  // branch or period be shown. Until data arrives the list is empty.
  const { datos: ingresos = [] } = useLectura({
    clave: ['reporte-otros-ingresos', branchId, desde, hasta],
    leer: async () => {
      const todos = clienteBackend.from('additional_income').select('id, name, amount, income_date, category')
      // The branch condition is added only when there is an id; with null the query runs over all
      // branches. Ordering by id after the date keeps incomes of the same day in a fixed order,
      // and `throwOnError` turns a backend error into a rejection instead of a result with empty
      // data.
      const { data } = await (branchId ? todos.eq('branch_id', branchId) : todos)
        .gte('income_date', desde)
        .lte('income_date', hasta)
        .order('income_date')
        .order('id')
        .throwOnError()
      return data
    },
    alFallar: 'No se pudieron cargar los otros ingresos.',
  })
  // Also holds while the reading is under way, so the section appears once there is something to
  // list.
  if (ingresos.length === 0) return null
  const total = ingresos.reduce((suma, { amount }) => suma + amount, 0)
  // A category not found in the list is shown as "Otro". The date of each income is written only
  // if the period is longer than one day.
  return (
    <Seccion titulo="Otros ingresos (no son venta)">
      <ul className="grid gap-2 text-sm tabular-nums">
        {ingresos.map(({ id, name, amount, income_date, category }) => (
          <li key={id} className="flex justify-between gap-4">
            <span className="min-w-0">
              {name}
              <span className="text-muted-foreground">
                {` · ${categoriasIngreso.find(({ value }) => value === category)?.label ?? 'Otro'}`}
                {desde !== hasta && ` · ${formatearFecha(income_date, { day: 'numeric', month: 'short' })}`}
              </span>
            </span>
            <span>{formatearImporte(amount)}</span>
          </li>
        ))}
        <li className="flex justify-between gap-4 border-t pt-2">
          <span>Total otros ingresos</span>
          <span>{formatearImporte(total)}</span>
        </li>
        <li className="flex justify-between gap-4 font-semibold">
          <span>Ventas + otros ingresos</span>
          <span>{formatearImporte(totalVentas + total)}</span>
        </li>
      </ul>
    </Seccion>
  )
}
