/*
 * A labelled input that holds no text of its own: what is typed goes up through `onCambio`, and
 * shows once the caller hands it back as `valor`.
 */
import type { ReactNode } from 'react'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface TextoDeTicketProps {
  readonly etiqueta: string
  readonly valor: string
  /**
   * Handed on as `maxLength`; a longer `valor` is not cut here.
   */
  readonly limite: number
  readonly placeholder: string
  readonly onCambio: (valor: string) => void
  readonly error?: ReactNode
}

export function TextoDeTicket({ etiqueta, valor, limite, placeholder, onCambio, error }: TextoDeTicketProps) {
  return (
    <Campo etiqueta={etiqueta} error={error}>
      <Entrada
        value={valor}
        maxLength={limite}
        placeholder={placeholder}
        autoComplete="off"
        onChange={({ target }) => onCambio(target.value)}
      />
    </Campo>
  )
}
