import type { ComponentProps, KeyboardEvent } from 'react'
import { Link } from 'react-router'
import { haptic } from '@/core/movil/appMovil.ts'

/** A button that leads to a page, also before any script has arrived. */
export function EnlacePulsable(
  propiedades: Omit<ComponentProps<typeof Link>, 'onClick' | 'onKeyDown' | 'role'>,
) {
  return (
    <Link {...propiedades} role="button" onClick={() => void haptic('light')} onKeyDown={pulsarConEspacio} />
  )
}

/** Only buttons do so by themselves. */
export function pulsarConEspacio(evento: KeyboardEvent<HTMLAnchorElement>): void {
  if (evento.key !== ' ') return
  evento.preventDefault()
  evento.currentTarget.click()
}
