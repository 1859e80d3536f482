import { LoaderCircle } from 'lucide-react'
import type { ComponentProps } from 'react'
import { type EstiloBoton, estiloBoton } from '@/platform/marketing/bloques/estiloBoton.ts'

interface BotonRegistroProps extends ComponentProps<'button'>, EstiloBoton {
  /** What the button started still runs. */
  readonly ocupado?: boolean
}

export function BotonRegistro({
  ocupado,
  disabled,
  variante,
  className,
  children,
  ...resto
}: BotonRegistroProps) {
  return (
    <button
      type="button"
      disabled={disabled || ocupado}
      aria-busy={ocupado || undefined}
      className={estiloBoton({ variante, grande: true }, className)}
      {...resto}
    >
      {ocupado && <LoaderCircle className="animate-spin" aria-hidden />}
      {children}
    </button>
  )
}
