/*
 * Wraps a one-line or longer text field with a count of characters used, leaving the value to the
 * parent.
 */
import { AreaLarga } from '@/ui/AreaLarga.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface CampoContadoProps {
  readonly etiqueta: string
  readonly max: number
  readonly valor: string | undefined
  readonly onCambio: (valor: string) => void
  /** Lines of a longer text. */
  readonly filas?: number
}

/** A text that tells how much of its room it takes. */
export function CampoContado({ etiqueta, max, valor = '', onCambio, filas }: CampoContadoProps) {
  // Shared by both kinds of field. `maxLength` limits typing only, so a longer value from the
  // parent still shows whole, as in "130/120".
  const control = {
    value: valor,
    maxLength: max,
    onChange: ({ target }: { target: { value: string } }) => onCambio(target.value),
  }
  return (
    <Campo
      etiqueta={etiqueta}
      junto={
        <span aria-hidden className="text-xs text-muted-foreground tabular-nums">
          {valor.length}/{max}
        </span>
      }
    >
      {filas ? <AreaLarga rows={filas} {...control} /> : <Entrada {...control} />}
    </Campo>
  )
}
