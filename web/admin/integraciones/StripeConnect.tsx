/*
 * Tells whether a Stripe account is linked through the platform, and otherwise how to get one; it
 * changes nothing itself.
 */
import type { InformacionPlataforma } from '@/admin/integraciones/Integracion.ts'

interface StripeConnectProps {
  /**
   * Comes from untyped settings, so it is only tested for being there and turned into text.
   */
  readonly cuenta: unknown
  /**
   * While undefined it counts as Connect not being enabled.
   */
  readonly informacion: InformacionPlataforma | undefined
}

/** Whether the platform linked an account of the restaurant, to which payments then go. */
export function StripeConnect({ cuenta, informacion }: StripeConnectProps) {
  return (
    <div className="rounded-lg bg-muted px-4 py-3 text-sm text-pretty">
      <p className="font-medium">Stripe Connect</p>
      {cuenta ? (
        <p>
          Cuenta ligada: <span className="break-all tabular-nums">{String(cuenta)}</span>. Los pagos llegan a
          tu cuenta; el webhook es el de Tavrix.
        </p>
      ) : (
        <p>
          Aún no está ligada.{' '}
          {informacion?.plataforma.stripe_connect
            ? 'Pide a Tavrix la liga de alta de Stripe Connect.'
            : 'Tavrix todavía no habilita Connect.'}{' '}
          Mientras, puedes usar tu cuenta propia abajo.
        </p>
      )}
    </div>
  )
}
