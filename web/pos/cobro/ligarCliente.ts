import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import type { DetallesCobro } from '@/pos/cobro/DetallesCobro.ts'
import type { LlamadorRpc } from '@/pos/cola/llamarComo.ts'
import type { ClienteDeCobro } from '@/pos/cola/OperacionCola.ts'

/** What the purchase brought the customer, or why they were not kept. */
export type ClienteLigado =
  | { readonly tipo: 'noGuardado'; readonly mensaje: string }
  /** Nobody answered: it can be sent again. */
  | { readonly tipo: 'sinRed'; readonly mensaje: string }
  | {
      readonly tipo: 'guardado'
      readonly ganado: number
      readonly saldo: number
      readonly inscrito: boolean
      readonly nuevo: boolean
      readonly visitas: number
    }

/** The customer whom a charge names; null where it names none. */
export function clienteDeCobro(detalles: DetallesCobro): ClienteDeCobro | null {
  const { clienteId = null, clienteTelefono = null } = detalles
  if (!clienteId && !clienteTelefono) return null
  return {
    id: clienteId,
    telefono: clienteTelefono,
    nombre: detalles.clienteNombre ?? null,
    acepta_promos: detalles.aceptaPromos ?? null,
    inscribir: detalles.clubInscribir ?? false,
  }
}

/** Gives the orders of a charge, known by its key, their customer. The sale stands, whatever comes of this. */
export async function ligarCliente(
  pedidos: readonly string[],
  clave: string,
  cliente: ClienteDeCobro,
  rpc: LlamadorRpc = rpcSeguro,
): Promise<ClienteLigado> {
  const { data, error, status } = await rpc('caja_ligar_cliente', {
    p_order_ids: [...pedidos],
    p_phone: cliente.telefono ?? '',
    p_name: cliente.nombre,
    p_acepta: cliente.acepta_promos,
    p_club: cliente.inscribir,
    p_customer: cliente.id,
    p_clave: clave,
  })
  if (error) {
    return { tipo: esErrorTransitorio(error, status) ? 'sinRed' : 'noGuardado', mensaje: error.message }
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
