import { type ComponentProps, useState } from 'react'
import { Entrada } from '@/ui/Entrada.tsx'
import { escribirNumero } from '@/ui/leerNumero.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface EntradaAcotadaProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  readonly valor: number
  /** What a text counts as, within the limits. */
  readonly leer: (texto: string) => number
  readonly onCambio: (valor: number) => void
}

/**
 * A number that always lies within its limits. The text may leave them while it is typed: held to them at every key,
 * "0.7" could never be written.
 */
export function EntradaAcotada({ valor, leer, onCambio, className, ...resto }: EntradaAcotadaProps) {
  const [texto, setTexto] = useState<string | null>(null)
  return (
    <Entrada
      inputMode="decimal"
      autoComplete="off"
      onFocus={(evento) => evento.target.select()}
      {...resto}
      value={texto ?? escribirNumero(valor)}
      onChange={({ target }) => {
        setTexto(target.value)
        onCambio(leer(target.value))
      }}
      onBlur={() => setTexto(null)}
      className={unirClases('text-right tabular-nums', className)}
    />
  )
}
