import type { ComponentProps } from 'react'
import { Campo } from '@/ui/Campo.tsx'
import { EntradaClave } from '@/ui/EntradaClave.tsx'

export const CLAVE_MINIMA = 6

export function CampoClave(props: ComponentProps<typeof EntradaClave>) {
  return (
    <Campo etiqueta="Contraseña">
      <EntradaClave required minLength={CLAVE_MINIMA} {...props} />
    </Campo>
  )
}
