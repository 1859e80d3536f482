import { LoaderCircle } from 'lucide-react'
import type { ComponentProps } from 'react'
import { type EstiloBoton, estiloBoton } from '@/platform/marketing/bloques/estiloBoton.ts'
import { useDeshabilitado } from '@/ui/useDeshabilitado.ts'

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
  const boton = useDeshabilitado({ type: 'button', ...resto, disabled: disabled || ocupado })
  return (
    <button
      aria-busy={ocupado || undefined}
      className={estiloBoton({ variante, grande: true }, className)}
      {...boton}
    >
      {children}
      {/* Before a text that the browser has translated nothing can be put any more. */}
      {ocupado && <LoaderCircle className="order-first animate-spin" aria-hidden />}
    </button>
  )
}
