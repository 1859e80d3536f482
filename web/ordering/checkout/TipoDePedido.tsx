/*
 * Offers pickup and delivery as two toggle buttons and passes the choice to `cambiarTipo`. It also
 * exports the button style that the payment options share.
 */
import { Bike, Store } from 'lucide-react'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * `as const` keeps each `tipo` a literal, so it can be passed on as an order type rather than as a
 * plain string.
 */
const TIPOS = [
  { tipo: 'pickup', texto: 'Recoger', Icono: Store },
  { tipo: 'delivery', texto: 'A domicilio', Icono: Bike },
] as const

/**
 * A type the branches do not offer stays visible but disabled. The chosen look hangs on
 * `aria-pressed`, so that attribute must stay. `OPCION` is declared further down, which works
 * because it is read only when the component renders.
 */
export function TipoDePedido({ formulario }: { readonly formulario: FormularioCheckout }) {
  const { borrador, cambiarTipo, sucursales } = formulario
  return (
    <div data-tour="tipo" className="grid grid-cols-2 gap-3">
      {TIPOS.map(({ tipo, texto, Icono }) => (
        <button
          key={tipo}
          type="button"
          aria-pressed={borrador.tipo === tipo}
          disabled={!sucursales.seOfrece(tipo)}
          onClick={() => cambiarTipo(tipo)}
          className={unirClases(OPCION, 'flex-col justify-center py-5 text-center')}
        >
          <Icono aria-hidden className="size-6" />
          {texto}
        </button>
      ))}
    </div>
  )
}

/** The look of what is chosen between large surfaces. */
export const OPCION =
  'sitio-r flex min-h-13 items-center gap-2.5 border bg-card px-4 font-semibold transition-colors hover:bg-accent aria-pressed:border-foreground aria-pressed:inset-ring aria-pressed:inset-ring-foreground disabled:opacity-45 disabled:hover:bg-card'
