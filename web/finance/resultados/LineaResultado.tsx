/*
 * Writes one amount of the statement with its sign and colour, and leaves the layout to `Importe`.
 */
import { formatearCambio, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { Importe } from '@/ui/Importes.tsx'

export interface LineaResultadoProps {
  readonly etiqueta: string
  readonly monto: number
  /** A cost, or a loss. */
  readonly negativo?: boolean
  /** What the lines above come to. */
  readonly fuerte?: boolean
  readonly nota?: string
}

/** One line of an income statement, inside `Importes`. */
export function LineaResultado({ etiqueta, monto, negativo, fuerte, nota }: LineaResultadoProps) {
  const resta = negativo || monto < 0
  // The sign is forced, so a cost of 500 reads as a subtraction whether it arrives as 500 or as
  // -500.
  const escrito = resta ? formatearCambio(-Math.abs(monto)) : formatearMoneda(monto)
  // Compares the written text, so an amount too small to show also counts as nothing. Grey then
  // wins over red.
  const nada = escrito === formatearMoneda(0)
  return (
    <Importe
      nombre={
        <>
          <span className={fuerte ? 'text-foreground' : 'text-muted-foreground'}>{etiqueta}</span>
          {nota && <span className="text-warning"> ({nota})</span>}
        </>
      }
      monto={escrito}
      {...(fuerte && { destacado: true })}
      {...((nada || resta) && { className: nada ? 'text-muted-foreground' : 'text-destructive' })}
    />
  )
}
