/*
 * Lists the amounts of one side of an account by source, in a fixed order and with the sign they
 * have for the balance. `DetalleCuenta` shows it twice, for what came in and for what went out.
 */
import { formatearCambio } from '@/core/dinero/formatearMoneda.ts'
import type { PorFuente } from '@/finance/saldos/SaldosCuentas.ts'
import { Importe, Importes } from '@/ui/Importes.tsx'

/** In the order in which they are listed. */
const etiquetasDeFuente: Readonly<Record<string, string>> = {
  terminal: 'Terminal (neto tras comisión)',
  en_linea: 'Pagos en línea (neto estimado)',
  transferencias: 'Transferencias de clientes',
  otros_ingresos: 'Otros ingresos',
  cortes: 'Cortes de caja (contado)',
  caja_abierta: 'Caja abierta (efectivo cobrado)',
  gastos: 'Gastos',
  nomina: 'Nómina pagada',
  fijos: 'Gastos fijos pagados',
  repartos: 'Repartos a socios',
  movimientos: 'Movimientos capturados',
}

interface DesgloseSaldoProps {
  readonly titulo: string
  /**
   * Amounts are relative to their side: money that left is positive among the outgoings.
   */
  readonly montos: PorFuente
  /**
   * The second value is the typographic minus, not a hyphen.
   */
  readonly signo: '+' | '−'
}

/** What came into an account, or left it, by source. */
export function DesgloseSaldo({ titulo, montos, signo }: DesgloseSaldoProps) {
  // The order of the keys above is the order on screen, so moving a label moves its row.
  const orden = Object.keys(etiquetasDeFuente)
  // Amounts under one cent are hidden, and if nothing remains the list says so. A source without a
  // label gets −1 from `indexOf` and comes first, under its own key.
  const visibles = Object.entries(montos)
    .filter(([, monto]) => Math.abs(monto) >= 0.01)
    .toSorted(([una], [otra]) => orden.indexOf(una) - orden.indexOf(otra))
  return (
    <div className="grid content-start gap-1.5">
      <h4 className="text-sm font-medium">{titulo}</h4>
      {visibles.length === 0 ? (
        <p className="text-sm text-muted-foreground">Nada todavía.</p>
      ) : (
        <Importes>
          {visibles.map(([fuente, monto]) => (
            <Importe
              key={fuente}
              nombre={<span className="text-muted-foreground">{etiquetasDeFuente[fuente] ?? fuente}</span>}
              // A drawer that held less than it was opened with takes away.
              monto={formatearCambio(signo === '+' ? monto : -monto, 'libros')}
            />
          ))}
        </Importes>
      )}
    </div>
  )
}
