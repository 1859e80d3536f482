import type { ComponentProps } from 'react'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface CampoTelefonoProps extends ComponentProps<'input'> {
  readonly etiqueta: string
}

/** A mobile number with all its digits, however they are grouped, or one of another country with its code. */
export function CampoTelefono({ etiqueta, ...resto }: CampoTelefonoProps) {
  const largo = largoTelefono()
  const cero = largo < 10 ? '(0[^0-9]*)?' : ''
  return (
    <Campo etiqueta={etiqueta}>
      <Entrada
        type="tel"
        inputMode="tel"
        autoComplete="tel"
        required
        pattern={`[^0-9]*${cero}([0-9][^0-9]*){${largo}}|\\s*\\+([0-9][^0-9]*){8,15}`}
        title={`Ingresa ${largo} dígitos`}
        placeholder={`${largo} dígitos`}
        {...resto}
      />
    </Campo>
  )
}
