import { type ComponentProps, type ReactNode, useState } from 'react'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { comoVanLosDecimales, leerNumero } from '@/ui/leerNumero.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface EntradaCantidadProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  /** As typed; `leerNumero` says how much it is. */
  readonly valor: string
  readonly onCambio: (valor: string) => void
}

/** A quantity. A field of type "number" would change when somebody scrolls over it, and hide what it cannot read. */
export function EntradaCantidad({ valor, onCambio, className, ...resto }: EntradaCantidadProps) {
  return (
    <Entrada
      inputMode="decimal"
      autoComplete="off"
      onFocus={(evento) => evento.target.select()}
      aria-invalid={Number.isNaN(leerNumero(valor)) || undefined}
      {...resto}
      value={valor}
      onChange={(evento) => onCambio(evento.target.value)}
      className={unirClases('text-right tabular-nums', className)}
    />
  )
}

interface CampoCantidadProps extends EntradaCantidadProps {
  readonly etiqueta: ReactNode
  readonly ayuda?: ReactNode
}

/** A quantity with its label. It tells what is no number once somebody has finished typing it. */
export function CampoCantidad({ etiqueta, ayuda, ...entrada }: CampoCantidadProps) {
  const [escribiendo, setEscribiendo] = useState(false)
  const ilegible = !escribiendo && Number.isNaN(leerNumero(entrada.valor))
  return (
    <Campo
      etiqueta={etiqueta}
      ayuda={ayuda}
      error={ilegible ? `Escribe un número; ${comoVanLosDecimales()}` : undefined}
    >
      <EntradaCantidad
        {...entrada}
        aria-invalid={ilegible || undefined}
        onFocus={(evento) => {
          setEscribiendo(true)
          evento.target.select()
        }}
        onBlur={() => setEscribiendo(false)}
      />
    </Campo>
  )
}
