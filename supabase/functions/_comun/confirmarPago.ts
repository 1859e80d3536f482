import { comoServicio } from './backend.ts'
import { respuestaDe } from './respuestaDe.ts'
import {
  type CuentaDeTarjetas,
  deMonedas,
  enMonedas,
  enSuCuenta,
  pedirATarjetas,
  RechazoDeTarjetas,
  type SesionDePago,
} from './tarjetas.ts'

export interface PedidoPagado {
  /** Null: what was paid is not what the order costs, and the managers know. */
  readonly order_id: string | null
  readonly public_token: string | null
  readonly amount: number
  /** Some of this money has to go back to the card: the order was paid already, or costs less by now. */
  readonly devolver: boolean
}

/** Makes the order of a payment that went through, once; null for one that did not. */
export async function confirmarPago(empresa: string, sesion: SesionDePago): Promise<PedidoPagado | null> {
  if (sesion.payment_status !== 'paid') return null
  return respuestaDe<PedidoPagado>(
    comoServicio().rpc('confirmar_pago_web', {
      p_company: empresa,
      p_sesion: sesion.id,
      p_monto: deMonedas(sesion.amount_total, sesion.currency),
      p_moneda: sesion.currency.toUpperCase(),
      p_partes: enMonedas(1, sesion.currency),
    }),
  )
}

interface Devolucion {
  readonly id: string
  readonly monto: number
  /** What has gone back of the payment once this has, too. */
  readonly con_esta: number
}

/** Gives back to the card what has to go back of a payment. Until that is done, the managers have a note of it. */
export async function devolverPago(empresa: string, id: string): Promise<void> {
  const pendientes = await respuestaDe<readonly Devolucion[]>(
    comoServicio().rpc('devoluciones_de_pago', { p_company: empresa, p_sesion: id }),
  )
  for (const devolucion of pendientes) {
    const p_estado = await enSuCuenta(empresa, (cuenta) => devolver(cuenta, id, devolucion)).catch(
      (causa) => {
        // Somebody at the restaurant was faster.
        if (!(causa instanceof RechazoDeTarjetas && causa.codigo === 'charge_already_refunded')) throw causa
        return 'hecha' as const
      },
    )
    await anotarDevolucion(empresa, devolucion.id, p_estado)
  }
}

/** Only what the bank has taken is done. It may take some days to say so, or refuse: the card was closed, say. */
type EstadoDeDevolucion = 'hecha' | 'en_camino' | 'fallida'

export const anotarDevolucion = (
  empresa: string,
  p_id: string,
  p_estado: EstadoDeDevolucion,
): Promise<unknown> =>
  respuestaDe(comoServicio().rpc('anotar_devolucion', { p_company: empresa, p_id, p_estado }))

/** A refund, as the card service tells about it. */
export interface Reembolso {
  readonly amount: number
  readonly status: string
  /** The note that it belongs to. */
  readonly metadata?: { readonly devolucion?: string } | null
}

const fallo = ({ status }: Reembolso): boolean => status === 'failed' || status === 'canceled'

/**
 * Gives back only what the card has not got yet: a manager may have done it by hand, as the note asks, or the answer to an
 * earlier try got lost.
 */
async function devolver(
  cuenta: CuentaDeTarjetas,
  id: string,
  { id: clave, monto, con_esta }: Devolucion,
): Promise<EstadoDeDevolucion> {
  const { payment_intent, currency } = await pedirATarjetas<SesionDePago>(
    cuenta,
    `checkout/sessions/${encodeURIComponent(id)}`,
  )
  const cargo = payment_intent ?? ''
  const { data } = await pedirATarjetas<{ readonly data: readonly Reembolso[] }>(
    cuenta,
    `refunds?${new URLSearchParams({ payment_intent: cargo, limit: '100' })}`,
  )
  const validos = data.filter((reembolso) => !fallo(reembolso))
  const devuelto = validos.reduce((suma, { amount }) => suma + amount, 0)
  const falta = Math.min(enMonedas(monto, currency), enMonedas(con_esta, currency) - devuelto)
  if (falta <= 0) return validos.every(({ status }) => status === 'succeeded') ? 'hecha' : 'en_camino'
  if (data.some((reembolso) => fallo(reembolso) && reembolso.metadata?.devolucion === clave)) return 'fallida'
  const reembolso = await pedirATarjetas<Reembolso>(cuenta, 'refunds', {
    datos: { payment_intent: cargo, amount: falta, 'metadata[devolucion]': clave },
    clave: `devolucion-${clave}`,
  })
  if (fallo(reembolso)) return 'fallida'
  return reembolso.status === 'succeeded' ? 'hecha' : 'en_camino'
}
