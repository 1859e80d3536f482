/*
 * Asks for the name and phone of whoever orders without an account. Each keystroke goes into the
 * draft through `cambiar`, and the messages come back through `errores`. A field, its error and
 * its accessibility attributes are joined by the same key.
 */
import { Link } from 'react-router'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { formatearTelefono, telefonoDeMuestra } from '@/core/texto/telefono.ts'
import { ErrorDeCampo, lazosDeError } from '@/ordering/checkout/ErrorDeCampo.tsx'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { Entrada } from '@/ui/Entrada.tsx'

/** Who orders, where no account tells. */
export function TusDatos({ formulario }: { readonly formulario: FormularioCheckout }) {
  // For each field the key given to `lazosDeError` and to `ErrorDeCampo` must be the same, or the
  // input would point to an id that does not exist. The phone is stored as typed; its limit of 24
  // characters leaves room for a country prefix and separators. The closing note on accounts and
  // privacy needs `quien` to be 'invitado', so others who fill in this form do not see the link to
  // sign in.
  const { borrador, cambiar, errores, quien } = formulario
  return (
    <div className="grid gap-4">
      <div className="grid gap-1.5">
        <label htmlFor="pedido-nombre" className="text-sm font-medium">
          Tu nombre
        </label>
        <Entrada
          id="pedido-nombre"
          value={borrador.nombre}
          onChange={({ target }) => cambiar({ nombre: target.value })}
          placeholder="¿A nombre de quién?"
          maxLength={80}
          autoComplete="name"
          {...lazosDeError('nombre', errores.nombre)}
        />
        <ErrorDeCampo campo="nombre" error={errores.nombre} />
      </div>
      <div className="grid gap-1.5">
        <label htmlFor="pedido-telefono" className="text-sm font-medium">
          WhatsApp ({largoTelefono()} dígitos)
        </label>
        <Entrada
          id="pedido-telefono"
          type="tel"
          inputMode="tel"
          value={borrador.telefono}
          onChange={({ target }) => cambiar({ telefono: target.value })}
          placeholder={formatearTelefono(telefonoDeMuestra())}
          maxLength={24}
          // With the country: a guest from abroad has none of the numbers here.
          autoComplete="tel"
          {...lazosDeError('telefono', errores.telefono)}
        />
        <ErrorDeCampo campo="telefono" error={errores.telefono} />
      </div>
      {quien === 'invitado' && (
        <p className="text-sm text-pretty text-muted-foreground">
          No necesitas cuenta. Usamos tu número solo para avisarte de tu pedido (
          <Link to="/privacidad" target="_blank" className="underline underline-offset-4">
            aviso de privacidad
          </Link>
          ).{' '}
          <Link
            to="/entrar?next=/checkout"
            className="font-medium text-foreground underline underline-offset-4"
          >
            Ya tengo cuenta
          </Link>
        </p>
      )}
    </div>
  )
}
