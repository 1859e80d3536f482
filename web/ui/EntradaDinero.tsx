import type { ComponentProps } from 'react'
import { Entrada } from '@/ui/Entrada.tsx'
import { escribirImporte, limpiarImporte, simboloDeImportes } from '@/ui/importe.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface EntradaDineroProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  /** As typed: "12." is on its way to 12.50. `leerImporte` says how much it is. */
  readonly valor: string
  readonly onCambio: (valor: string) => void
}

/** An amount, typed as the restaurant writes them. Coming to it chooses all of it, so that the next digit begins anew. */
export function EntradaDinero({ valor, onCambio, className, ...resto }: EntradaDineroProps) {
  return (
    <div className="relative">
      <span
        aria-hidden
        className="pointer-events-none absolute inset-y-0 left-0 grid w-9 place-items-center text-muted-foreground"
      >
        {simboloDeImportes()}
      </span>
      <Entrada
        inputMode="decimal"
        autoComplete="off"
        placeholder={escribirImporte('0.00')}
        onFocus={(evento) => evento.target.select()}
        {...(valor.startsWith('-') && { 'aria-invalid': true })}
        {...resto}
        value={valor}
        onChange={(evento) => onCambio(limpiarImporte(evento.target.value))}
        className={unirClases('pl-8 text-right text-lg font-semibold tabular-nums sm:text-lg', className)}
      />
    </div>
  )
}
