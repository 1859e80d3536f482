import type { ComponentProps } from 'react'
import { useDeshabilitado } from '@/ui/useDeshabilitado.ts'

interface BotonDePedidoProps extends ComponentProps<'button'> {
  /** The mark that it leaves in the address where it is pressed before the scripts have run. */
  readonly ancla?: string
}

const CLASES =
  'sitio-btn sitio-btn-primario min-h-13 w-full text-base tabular-nums aria-disabled:pointer-events-none aria-disabled:opacity-60'

/** What carries an order on, from the dish to its confirmation. */
export function BotonDePedido({ ancla, ...props }: BotonDePedidoProps) {
  const propiedades = useDeshabilitado(props)
  if (ancla && !props.disabled && !globalThis.document) {
    return (
      // biome-ignore lint/a11y/useSemanticElements: a button that the server has drawn does nothing.
      <a href={ancla} role="button" className={CLASES}>
        {props.children}
      </a>
    )
  }
  return <button type="button" className={CLASES} {...propiedades} />
}
