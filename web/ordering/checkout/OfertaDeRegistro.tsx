/*
 * Offers a guest an account together with the order, in exchange for a coupon. A checkbox opens
 * the fields for email, password and promotions, and a code field joins them once `pideCodigo` is
 * true. What is typed goes through `registro.cambiar` into `registro.datos`, while name and phone
 * are only displayed from the order's draft. Nothing is submitted from here apart from asking for
 * the code again.
 */
import { useId } from 'react'
import { Link } from 'react-router'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { soloDigitos, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import type { RegistroAlPedir } from '@/ordering/checkout/useRegistroAlPedir.ts'
import { Button } from '@/ui/Button.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaClave } from '@/ui/EntradaClave.tsx'

/**
 * Both are needed because the account is made from two sources: the order's draft gives name and
 * phone, `registro` the rest.
 */
interface OfertaDeRegistroProps {
  readonly formulario: FormularioCheckout
  readonly registro: RegistroAlPedir
}

/** Invites a guest to make an account together with the order, for less. */
export function OfertaDeRegistro({ formulario, registro }: OfertaDeRegistroProps) {
  // `ahorroPosible` above 0 promises a saving on this order; at 0 the text says the current
  // promotion is better and the coupon is kept for the next one. `espera` counts the seconds until
  // the code can be sent again: at 12 the button is disabled and reads 'Reenviar código en 12 s',
  // and at 0 it is enabled unless `registro.ocupado`. The code field strips everything but digits
  // before cutting to six, so a pasted '123 4567' becomes '123456'.
  const { oferta, datos, cambiar, ahorroPosible, pideCodigo, espera } = registro
  // Has to stay above the early return: React needs the same hooks in the same order on each
  // render, and `oferta` may come or go.
  const idCodigo = useId()
  // No offer, no section: the texts below read its percentage and code without further checks.
  if (!oferta) return null
  // Shown so the guest can check whom the account will belong to. They are edited elsewhere in the
  // checkout, and a dash stands in for a blank name or for a phone from which
  // `telefonoDiezDigitos` gets nothing.
  const { nombre, telefono } = formulario.borrador
  return (
    <section className="sitio-tarjeta grid gap-4 border-dashed p-5">
      <Casilla valor={datos.quiere} onCambio={(quiere) => cambiar({ quiere })} className="items-start">
        <span className="text-base font-semibold text-pretty">
          🎁 Aprovecha: crea tu cuenta y ahorra {oferta.porcentaje}% en{' '}
          {ahorroPosible > 0 ? 'este pedido' : 'tu próximo pedido'}
        </span>
        <span className="mt-1 block text-pretty text-muted-foreground">
          {ahorroPosible > 0
            ? `Te ahorras ${formatearMoneda(ahorroPosible)} con el cupón ${oferta.codigo}. `
            : `Este ya lleva una promoción mejor: el cupón ${oferta.codigo} se queda para el siguiente. `}
          Además guardas tus datos y sigues tus pedidos.
        </span>
      </Casilla>
      {datos.quiere && (
        <div className="grid gap-3">
          <p className="text-sm">
            Cuenta a nombre de <strong>{nombre.trim() || '—'}</strong>, WhatsApp{' '}
            <strong>{telefonoDiezDigitos(telefono) || '—'}</strong>.
          </p>
          <Entrada
            type="email"
            value={datos.correo}
            onChange={({ target }) => cambiar({ correo: target.value })}
            placeholder="Tu correo"
            aria-label="Tu correo"
            autoComplete="email"
          />
          <EntradaClave
            value={datos.clave}
            onChange={({ target }) => cambiar({ clave: target.value })}
            placeholder="Crea una contraseña (mín. 6)"
            aria-label="Crea una contraseña (mín. 6)"
            autoComplete="new-password"
          />
          <Casilla valor={datos.aceptaPromos} onCambio={(aceptaPromos) => cambiar({ aceptaPromos })}>
            Quiero recibir promociones por WhatsApp, SMS y correo. Puedo darme de baja cuando quiera.
          </Casilla>
          {pideCodigo && (
            <div className="grid gap-1">
              <Entrada
                id={idCodigo}
                value={datos.codigo}
                onChange={({ target }) => cambiar({ codigo: soloDigitos(target.value).slice(0, 6) })}
                placeholder="Código de 6 dígitos que te llegó por SMS"
                aria-label="Código de 6 dígitos que te llegó por SMS"
                inputMode="numeric"
                autoComplete="one-time-code"
              />
              <Button
                variant="link"
                disabled={espera > 0 || registro.ocupado}
                onClick={registro.reenviar}
                className="min-h-11 justify-self-start"
              >
                {espera > 0 ? `Reenviar código en ${espera} s` : 'Reenviar código'}
              </Button>
            </div>
          )}
          <p className="text-sm text-muted-foreground">
            ¿Ya tienes cuenta?{' '}
            <Link
              to="/entrar?next=/checkout"
              className="font-medium text-foreground underline underline-offset-4"
            >
              Inicia sesión
            </Link>{' '}
            y tu carrito te espera.
          </p>
        </div>
      )}
    </section>
  )
}
