import type { ComponentProps } from 'react'
import { useDeshabilitado } from '@/ui/useDeshabilitado.ts'

/** What carries an order on, from the dish to its confirmation. */
export function BotonDePedido(props: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      className="sitio-btn sitio-btn-primario min-h-13 w-full text-base tabular-nums aria-disabled:pointer-events-none aria-disabled:opacity-60"
      {...useDeshabilitado(props)}
    />
  )
}
