/*
 * Renders the money part of the checkout from top to bottom: the sums of the order, the club
 * balance or an invitation to join, the coupon field and the final total. Nothing is calculated
 * here: the figures arrive ready in `formulario.totales` and `registro`, and this code chooses
 * which rows apply and formats them. The last row takes `registro.total`, right after the row for
 * what the new account's coupon saves. `CampoCupon` keeps the typed text to itself until its form
 * is submitted, hands it to `aplicarCupon`, and shows the answer once the quote carries one.
 */
import { type SubmitEvent, useState } from 'react'
import { Link } from 'react-router'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { comoEnMexico, nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { InvitacionAlClub } from '@/ordering/checkout/InvitacionAlClub.tsx'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import type { RegistroAlPedir } from '@/ordering/checkout/useRegistroAlPedir.ts'
import { Button } from '@/ui/Button.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * Stands in only when `club.minimo_uso` is null or undefined, and goes through `comoEnMexico`
 * first. A minimum of 0 set by the club is kept, because `??` does not replace it.
 */
const MINIMO_POR_OMISION = 50

interface BloqueDeTotalesProps {
  readonly formulario: FormularioCheckout
  readonly registro: RegistroAlPedir
}

/** What the order comes to, with all that makes it cheaper. */
export function BloqueDeTotales({ formulario, registro }: BloqueDeTotalesProps) {
  // While `cotizando` is true the rows stay visible and the block is merely marked busy.
  // `totales.saldoUsable` picks between the balance checkbox and a hint; the hint needs an active
  // club, a member and a balance above 0, so without a club neither appears.
  const { borrador, club, cotizacion, cotizando, totales } = formulario
  // `ganancia` is shown in one place at most: inside the invitation for those who are not members,
  // or in the closing line for members, and there only when it is above 0.
  const { ganancia, saldoAplicado } = totales
  return (
    <div aria-busy={cotizando} className="grid gap-3 border-t pt-4">
      <Importes className="gap-2 text-base">
        <Importe nombre="Subtotal" monto={formatearMoneda(totales.subtotal)} />
        {totales.descuento > 0 && (
          <Importe
            nombre={cotizacion?.motivo_descuento || 'la promoción'}
            monto={`−${formatearMoneda(totales.descuento)}`}
            className="text-enfasis"
          />
        )}
        {borrador.tipo === 'delivery' && (
          <Importe
            nombre="Envío"
            monto={formulario.envioPorSaber ? 'según tu dirección' : formatearMoneda(totales.envio)}
          />
        )}
      </Importes>
      {totales.saldoUsable ? (
        <div className="flex items-center justify-between gap-3">
          <Casilla valor={formulario.usarSaldo} onCambio={formulario.setUsarSaldo} className="text-base">
            Usar mi saldo <span className="text-muted-foreground">({formatearMoneda(club?.saldo)})</span>
          </Casilla>
          {saldoAplicado > 0 && <span className="tabular-nums">−{formatearMoneda(saldoAplicado)}</span>}
        </div>
      ) : (
        club?.activo &&
        club.miembro &&
        club.saldo > 0 && (
          <p className="text-sm text-muted-foreground">
            Tienes {formatearMoneda(club.saldo)} de saldo; podrás usarlo desde{' '}
            {formatearMoneda(club.minimo_uso ?? comoEnMexico(MINIMO_POR_OMISION), 'corto')}.
          </p>
        )
      )}
      {club?.activo && !club.miembro && <InvitacionAlClub ganancia={ganancia} />}
      <CampoCupon formulario={formulario} />
      <Importes className="gap-2 text-base">
        {registro.ahorro > 0 && (
          <Importe
            nombre={`Cupón ${registro.oferta?.codigo} (con tu cuenta)`}
            monto={`−${formatearMoneda(registro.ahorro)}`}
            className="text-enfasis"
          />
        )}
        <Importe
          nombre={formulario.envioPorSaber ? 'Total sin envío' : 'Total'}
          monto={formatearMoneda(registro.total)}
          destacado
          className="pt-3 text-xl font-bold"
        />
      </Importes>
      {club?.activo && club.miembro && ganancia > 0 && (
        <p className="text-sm text-muted-foreground">
          Con este pedido ganas {formatearMoneda(ganancia)} en {nombreClubLealtad()}.
        </p>
      )}
    </div>
  )
}

function CampoCupon({ formulario }: { readonly formulario: FormularioCheckout }) {
  const { aplicarCupon, cotizacion, cupon, quien } = formulario
  // `aplicado` remembers which coupon the text was last taken from, so typing can be told from a
  // change made elsewhere. With `cupon` 'UNO', typing gives { texto: 'DOS', aplicado: 'UNO' } and
  // the text stays; if `cupon` then becomes 'TRES', the two differ and the field shows 'TRES'.
  const [{ texto, aplicado }, setTexto] = useState({ texto: cupon, aplicado: cupon })
  // One that came with a new account stands in the field too.
  if (aplicado !== cupon) setTexto({ texto: cupon, aplicado: cupon })
  // Without a coupon in force no answer is shown, even if the current quote still holds one.
  const respuesta = cupon ? cotizacion?.cupon : null

  function aplicar(evento: SubmitEvent<HTMLFormElement>): void {
    // Stops the browser from submitting the form itself, which would reload the page.
    evento.preventDefault()
    aplicarCupon(texto)
  }

  return (
    <div className="grid gap-1.5">
      <form onSubmit={aplicar} className="flex gap-2">
        <Entrada
          value={texto}
          onChange={({ target }) => setTexto({ texto: target.value.toUpperCase(), aplicado })}
          aria-label="Cupón de descuento"
          placeholder="¿Tienes cupón?"
          autoComplete="off"
          autoCapitalize="characters"
          enterKeyHint="done"
        />
        <Button type="submit" variant="outline">
          Aplicar
        </Button>
      </form>
      {respuesta && (
        <p
          role="status"
          className={unirClases('text-sm', respuesta.aplicado ? 'text-enfasis' : 'text-warning')}
        >
          {respuesta.mensaje}
          {/* Staff have an account: the link would lead them back here. */}
          {!respuesta.aplicado && quien === 'invitado' && (
            <>
              {' '}
              <Link to="/registro?next=/checkout" className="font-medium underline underline-offset-4">
                Crear cuenta
              </Link>
            </>
          )}
        </p>
      )}
    </div>
  )
}
