/*
 * A controlled text area for the order's notes, stored in the draft on each keystroke.
 */
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { letrasParaNota } from '@/site/carrito/Carrito.ts'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface NotasParaCocinaProps {
  readonly formulario: FormularioCheckout
  readonly renglones: number
}

/**
 * The length limit is worked out from the cart on each render, so it can change with the items. It
 * limits typing and does not shorten notes already in the draft.
 */
export function NotasParaCocina({ formulario, renglones }: NotasParaCocinaProps) {
  return (
    <AreaTexto
      rows={renglones}
      maxLength={letrasParaNota(formulario.items)}
      value={formulario.borrador.notas}
      onChange={({ target }) => formulario.cambiar({ notas: target.value })}
      aria-label="Notas para la cocina"
      placeholder="Indicaciones especiales para tu pedido…"
    />
  )
}
