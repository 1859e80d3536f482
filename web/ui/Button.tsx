import type { VariantProps } from 'class-variance-authority'
import { LoaderCircle } from 'lucide-react'
import { Slot } from 'radix-ui'
import type { ComponentProps } from 'react'
import { estilosBoton } from '@/ui/estilosBoton.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { useDeshabilitado } from '@/ui/useDeshabilitado.ts'

export interface ButtonProps extends ComponentProps<'button'>, VariantProps<typeof estilosBoton> {
  /** Gives the button's look to its only child, for example a link. */
  readonly asChild?: boolean
  /**
   * The action that the button started still runs: it shows a spinner, says so to a screen reader and takes no second
   * press.
   */
  readonly ocupado?: boolean
}

export function Button({
  className,
  variant,
  size,
  asChild,
  ocupado,
  disabled,
  children,
  ...resto
}: ButtonProps) {
  const boton = useDeshabilitado({ type: 'button', ...resto, disabled: disabled || ocupado })
  const clases = unirClases(
    estilosBoton({ variant, size }),
    // A button that has just appeared rests for a moment. Dimmed meanwhile, it would flicker; and deaf to a mouse that goes
    // down then, it would miss the press that ends after it.
    resto['aria-disabled'] &&
      !disabled &&
      !ocupado &&
      'aria-disabled:pointer-events-auto aria-disabled:opacity-100',
    className,
  )
  if (asChild) {
    return (
      <Slot.Root className={clases} {...resto}>
        {children}
      </Slot.Root>
    )
  }
  return (
    <button
      className={clases}
      aria-busy={ocupado || undefined}
      {...boton}
      // A question that its action asks gives the focus back to it.
      disabled={boton.disabled && !ocupado}
    >
      {children}
      {/* Before a text that the browser has translated nothing can be put any more. */}
      {ocupado && <LoaderCircle className="order-first animate-spin" aria-hidden />}
    </button>
  )
}
Button.displayName = 'Button'
