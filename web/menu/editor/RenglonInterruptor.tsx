import { type ReactNode, useId } from 'react'
import { Interruptor } from '@/ui/Interruptor.tsx'

interface RenglonInterruptorProps {
  readonly etiqueta: string
  readonly ayuda?: ReactNode
  readonly valor: boolean
  readonly onCambio: (valor: boolean) => void
}

/** A switch with what it does; the whole row can be pressed. */
export function RenglonInterruptor({ etiqueta, ayuda, valor, onCambio }: RenglonInterruptorProps) {
  const id = useId()
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch is a button, which a label may hold
    <label className="flex min-h-14 cursor-pointer items-center justify-between gap-4 py-2">
      <span className="min-w-0">
        <span id={`${id}-nombre`} className="block text-sm font-medium">
          {etiqueta}
        </span>
        {ayuda && (
          <span id={`${id}-ayuda`} className="block text-xs text-pretty text-muted-foreground">
            {ayuda}
          </span>
        )}
      </span>
      <Interruptor
        aria-labelledby={`${id}-nombre`}
        aria-describedby={ayuda ? `${id}-ayuda` : undefined}
        valor={valor}
        onCambio={onCambio}
      />
    </label>
  )
}
