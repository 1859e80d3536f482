/*
 * Renders one labelled text control for one key of a typed delivery. It keeps no state: the value
 * comes from `escrito`, and each change goes to `onEscribir` with that key alone, so the caller
 * has to keep the other texts.
 */
import type { DomicilioEscrito } from '@/pos/domicilio/ClienteDomicilio.ts'
import { Campo } from '@/ui/Campo.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'

export interface Escritura {
  readonly escrito: DomicilioEscrito
  readonly onEscribir: (cambios: Partial<DomicilioEscrito>) => void
}

interface CampoEscritoProps extends Escritura {
  readonly campo: keyof DomicilioEscrito
  readonly etiqueta: string
  readonly placeholder?: string
  readonly autoFocus?: boolean
  /** Room for two lines. */
  readonly largo?: boolean
  /**
   * Has no effect together with `largo`, since a text area has no input type.
   */
  readonly telefono?: boolean
}

/** One text of a delivery. */
export function CampoEscrito({
  escrito,
  onEscribir,
  campo,
  etiqueta,
  largo,
  telefono,
  ...resto
}: CampoEscritoProps) {
  const control = {
    ...resto,
    autoComplete: 'off',
    value: escrito[campo],
    onChange: ({ target }: { readonly target: { readonly value: string } }) =>
      onEscribir({ [campo]: target.value }),
  }
  return (
    <Campo etiqueta={etiqueta}>
      {largo ? (
        <AreaTexto rows={2} className="min-h-16" {...control} />
      ) : (
        <Entrada type={telefono ? 'tel' : 'text'} {...control} />
      )}
    </Campo>
  )
}
