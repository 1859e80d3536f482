/*
 * Lists the payment options as toggle buttons and writes the chosen one into the draft through
 * `cambiar`. The pressed state is read back from `pago.elegido`, so nothing is stored here.
 */
import { Check, CreditCard } from 'lucide-react'
import { OPCION } from '@/ordering/checkout/TipoDePedido.tsx'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { unirClases } from '@/ui/unirClases.ts'

export function FormaDePago({ formulario }: { readonly formulario: FormularioCheckout }) {
  // The note under the options shows only with `pago.sinTarjetaPorPromo`. Pickup reads 'al recoger
  // en sucursal'; for delivery the number of options decides: two give 'al recibir', a single one
  // gives 'en efectivo al recibir'. Without a discount reason in the quote it says 'la promoción'.
  const { borrador, cambiar, cotizacion, pago } = formulario
  return (
    <div className="grid gap-3">
      {pago.opciones.map(({ valor, etiqueta, enLinea }) => (
        <button
          key={valor}
          type="button"
          aria-pressed={valor === pago.elegido}
          onClick={() => cambiar({ pago: valor })}
          className={unirClases(OPCION, 'w-full py-3 text-left')}
        >
          <CreditCard aria-hidden className="size-5 shrink-0" />
          <span className="grow text-pretty">{etiqueta}</span>
          {enLinea && (
            <span className="shrink-0 rounded-full border px-2.5 py-0.5 text-xs font-medium">
              Seguro · Stripe
            </span>
          )}
          {valor === pago.elegido && <Check aria-hidden className="size-5 shrink-0" />}
        </button>
      ))}
      {pago.sinTarjetaPorPromo && (
        <p className="text-sm text-pretty text-muted-foreground">
          Con {cotizacion?.motivo_descuento || 'la promoción'}, el pago es{' '}
          {borrador.tipo === 'pickup'
            ? 'al recoger en sucursal'
            : pago.opciones.length > 1
              ? 'al recibir'
              : 'en efectivo al recibir'}
          .
        </p>
      )}
    </div>
  )
}
