import type { ComponentProps } from 'react'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface CampoTelefonoProps extends ComponentProps<'input'> {
  readonly etiqueta: string
}

/** A mobile number of ten digits, however they are grouped. */
export function CampoTelefono({ etiqueta, ...resto }: CampoTelefonoProps) {
  return (
    <Campo etiqueta={etiqueta}>
      <Entrada
        type="tel"
        inputMode="tel"
        autoComplete="tel-national"
        required
        pattern="[^0-9]*([0-9][^0-9]*){10}"
        title="Ingresa 10 dígitos"
        placeholder="10 dígitos"
        {...resto}
      />
    </Campo>
  )
}
