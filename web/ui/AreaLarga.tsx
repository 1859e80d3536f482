import { type ComponentProps, useId } from 'react'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface AreaLargaProps extends ComponentProps<'textarea'> {
  readonly value: string
  readonly maxLength: number
}

/**
 * For texts that people write elsewhere and paste: one that is too long stays whole until they have shortened it, where a browser
 * would cut it in the middle of a sentence. Whoever stores it refuses it meanwhile.
 */
export function AreaLarga({ maxLength, ...resto }: AreaLargaProps) {
  const id = useId()
  const { length } = resto.value
  const sobra = length > maxLength
  return (
    <>
      <AreaTexto
        {...resto}
        maxLength={undefined}
        {...(sobra && { 'aria-invalid': true, 'aria-describedby': id })}
      />
      {sobra && (
        <p id={id} role="alert" className="text-sm text-destructive">
          Tiene {length} letras y caben {maxLength}: acórtalo.
        </p>
      )}
    </>
  )
}
