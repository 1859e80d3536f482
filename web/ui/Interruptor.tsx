/*
 * Draws a Radix switch whose state is held by the caller: a press only reports the new value
 * through `onCambio`, and the thumb moves once `valor` comes back changed.
 */
import { Switch } from 'radix-ui'
import type { ComponentProps } from 'react'
import { useCampo } from '@/ui/Campo.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useDeshabilitado } from '@/ui/useDeshabilitado.ts'

/**
 * Radix's own names for the two are taken out, so that `resto`, spread last, cannot replace
 * `valor` and `onCambio`.
 */
type InterruptorProps = Omit<ComponentProps<typeof Switch.Root>, 'checked' | 'onCheckedChange'> & {
  readonly valor: boolean
  readonly onCambio: (valor: boolean) => void
}

/** A switch that is on or off, with effect at once. */
export function Interruptor({ valor, onCambio, className, ...resto }: InterruptorProps) {
  // What `useCampo` gives comes first, so the props written after it win.
  return (
    <Switch.Root
      {...useCampo()}
      checked={valor}
      onCheckedChange={onCambio}
      className={unirClases(
        `relative h-7 w-12 shrink-0 rounded-full bg-input transition-colors after:absolute after:-inset-2 aria-disabled:opacity-50
         data-[state=checked]:bg-primary data-[state=checked]:inset-ring data-[state=checked]:inset-ring-orilla`,
        className,
      )}
      {...useDeshabilitado(resto)}
    >
      <Switch.Thumb className="block size-5 translate-x-1 rounded-full bg-white shadow transition-transform data-[state=checked]:translate-x-6 data-[state=checked]:bg-primary-foreground" />
    </Switch.Root>
  )
}
