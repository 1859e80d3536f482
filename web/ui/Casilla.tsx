import { Check } from 'lucide-react'
import { Checkbox } from 'radix-ui'
import type { ReactNode } from 'react'
import { unirClases } from '@/ui/unirClases.ts'
import { useDeshabilitado } from '@/ui/useDeshabilitado.ts'

/**
 * Holds no state of its own: a press reports the wanted value through `onCambio`, and the tick
 * changes once the owner passes a new `valor`.
 */
interface CasillaProps {
  readonly valor: boolean
  /**
   * Gets a plain boolean. Radix can also report `'indeterminate'`, which the comparison with
   * `true` turns into false.
   */
  readonly onCambio: (valor: boolean) => void
  readonly disabled?: boolean
  readonly className?: string
  readonly children: ReactNode
}

/** A tick with its text; the whole row can be pressed. */
export function Casilla({ valor, onCambio, disabled, className, children }: CasillaProps) {
  // `useDeshabilitado` is a hook although it is called in the middle of the markup, so no
  // condition or early return may come before it.
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control inside is a button, which a label may hold
    <label className={unirClases('flex min-h-11 cursor-pointer items-center gap-3 text-sm', className)}>
      <Checkbox.Root
        checked={valor}
        onCheckedChange={(estado) => onCambio(estado === true)}
        {...useDeshabilitado({ disabled })}
        className="grid size-5 shrink-0 place-items-center rounded-[0.3rem] border border-input bg-card text-primary-foreground transition-colors aria-disabled:opacity-50 data-[state=checked]:border-orilla data-[state=checked]:bg-primary"
      >
        <Checkbox.Indicator>
          <Check className="size-3.5" strokeWidth={3} aria-hidden />
        </Checkbox.Indicator>
      </Checkbox.Root>
      <span>{children}</span>
    </label>
  )
}
