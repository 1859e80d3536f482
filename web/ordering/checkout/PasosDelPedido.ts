/*
 * Bundles the form, the registration and the confirm action, so a layout can pass them on whole.
 */
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import type { RegistroAlPedir } from '@/ordering/checkout/useRegistroAlPedir.ts'

/** What the checkout's two layouts show. */
export interface PasosDelPedido {
  readonly formulario: FormularioCheckout
  readonly registro: RegistroAlPedir
  /**
   * While true, the confirm button is disabled and shows its spinner.
   */
  readonly ocupado: boolean
  readonly confirmar: () => void
}
