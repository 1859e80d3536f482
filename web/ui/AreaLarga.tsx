import { type ComponentProps, useId } from 'react'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface AreaLargaProps extends ComponentProps<'textarea'> {
  readonly value: string
  readonly maxLength: number
}

/** What is too long, in words for people; null for a text that fits. */
export const loQueSobra = (texto: string, maximo: number): string | null =>
  texto.length > maximo ? `Tiene ${texto.length} letras y caben ${maximo}` : null

/**
 * For texts that people write elsewhere and paste: one that is too long stays whole until they have shortened it, where a browser
 * would cut it in the middle of a sentence. Whoever stores it asks `loQueSobra` first.
 */
export function AreaLarga({ maxLength, ...resto }: AreaLargaProps) {
  const id = useId()
  const sobra = loQueSobra(resto.value, maxLength)
  return (
    <>
      <AreaTexto
        {...resto}
        maxLength={undefined}
        {...(sobra && { 'aria-invalid': true, 'aria-describedby': id })}
      />
      {sobra && (
        <p id={id} role="alert" className="text-sm text-destructive">
          {sobra}: acórtalo.
        </p>
      )}
    </>
  )
}
