import { Button } from '@/ui/Button.tsx'

interface BotonesPasoProps {
  readonly guardando: boolean
  /** Left out where the step has done what cannot be skipped any more. */
  readonly onSaltar?: (() => void) | undefined
  readonly etiqueta?: string
  /** What the button does where the form has nothing to send: Enter in one of its fields then does nothing. */
  readonly onContinuar?: (() => void) | undefined
  /** Whether the submit button has just changed its meaning, and a second tap may be meant for the old one. */
  readonly recienCambiado?: boolean
}

/** The foot of a step's form: its submit button, and the way past it. */
export function BotonesPaso({
  guardando,
  onSaltar,
  etiqueta = 'Guardar y continuar',
  onContinuar,
  recienCambiado = false,
}: BotonesPasoProps) {
  return (
    <div className="flex flex-wrap items-center justify-between gap-3 border-t pt-5">
      {onSaltar && (
        <Button variant="ghost" onClick={onSaltar}>
          Saltar
        </Button>
      )}
      <Button
        type={onContinuar ? 'button' : 'submit'}
        onClick={onContinuar}
        ocupado={guardando}
        aria-disabled={recienCambiado}
        className="ml-auto max-sm:grow"
      >
        {etiqueta}
      </Button>
    </div>
  )
}
