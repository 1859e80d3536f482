import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import type { DetallesCobro } from '@/pos/cobro/DetallesCobro.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

/** What the purchase brought the customer, or why their number was not kept. */
export type ClienteLigado =
  | { readonly tipo: 'noGuardado'; readonly mensaje: string }
  | {
      readonly tipo: 'guardado'
      readonly ganado: number
      readonly saldo: number
      readonly inscrito: boolean
      readonly nuevo: boolean
      readonly visitas: number
    }

/** Gives a charged account its customer. The sale stands, whatever comes of this. */
export async function ligarCliente(
  cuenta: CuentaAbierta,
  detalles: DetallesCobro,
  telefono: string,
): Promise<ClienteLigado> {
  const { data, error, status } = await rpcSeguro('caja_ligar_cliente', {
    p_order_ids: cuenta.orders.map(({ id }) => id),
    p_phone: telefono,
    p_name: detalles.clienteNombre ?? null,
    p_acepta: detalles.aceptaPromos ?? null,
    p_club: detalles.clubInscribir ?? false,
  })
  if (error) {
    const sinRed = esErrorTransitorio(error, status)
    return { tipo: 'noGuardado', mensaje: sinRed ? 'Se fue el internet después de cobrar.' : error.message }
  }
  const respuesta = (data ?? {}) as Readonly<Record<string, unknown>>
  return {
    tipo: 'guardado',
    ganado: Number(respuesta.club_ganado ?? 0),
    saldo: Number(respuesta.club_saldo ?? 0),
    inscrito: respuesta.club_inscrito === true,
    nuevo: respuesta.nuevo === true,
    visitas: Number(respuesta.visitas ?? 0),
  }
}
