import { comoServicio } from './backend.ts'
import { respuestaDe } from './respuestaDe.ts'
import {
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

/** Gives back to the card what has to go back of a payment. Until that is done, the managers have a note of it. */
export async function devolverPago(empresa: string, id: string): Promise<void> {
  const pendientes = await respuestaDe<readonly { readonly id: string; readonly monto: number }[]>(
    comoServicio().rpc('devoluciones_de_pago', { p_company: empresa, p_sesion: id }),
  )
  for (const devolucion of pendientes) {
    await enSuCuenta(empresa, async (cuenta) => {
      const sesion = await pedirATarjetas<SesionDePago>(cuenta, `checkout/sessions/${encodeURIComponent(id)}`)
      await pedirATarjetas(cuenta, 'refunds', {
        datos: {
          payment_intent: sesion.payment_intent ?? '',
          amount: enMonedas(devolucion.monto, sesion.currency),
        },
        clave: `devolucion-${devolucion.id}`,
      })
    }).catch((causa) => {
      // Somebody at the restaurant was faster.
      if (!(causa instanceof RechazoDeTarjetas && causa.codigo === 'charge_already_refunded')) throw causa
    })
    await respuestaDe(comoServicio().rpc('anotar_devolucion', { p_company: empresa, p_id: devolucion.id }))
  }
}
