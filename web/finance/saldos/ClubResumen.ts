import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'

/** What the loyalty club has given and taken in a period, and how members buy. */
export interface ClubResumen {
  readonly activo: boolean
  readonly miembros: number
  readonly nuevos: number
  /** What customers can still spend. The whole restaurant owes it, also where a branch is asked for. */
  readonly saldo_pendiente: number
  readonly clientes_con_saldo: number
  readonly entregado: number
  /** The part of `entregado` that nobody bought anything for. */
  readonly bonos: number
  readonly usado: number
  readonly vencido: number
  readonly venta_total: number
  readonly venta_miembros: number
  readonly pedidos_miembros: number
  readonly miembros_compraron: number
  readonly clientes_no_miembros: number
  readonly pedidos_no_miembros_identificados: number
}

/** Dates are `YYYY-MM-DD`; without a branch, of the whole restaurant. */
export async function leerClubResumen(
  desde: string,
  hasta: string,
  sucursal: string | null,
): Promise<ClubResumen> {
  const { data } = await clienteBackend
    .rpc('club_resumen', { p_desde: desde, p_hasta: hasta, p_branch: sucursal })
    .throwOnError()
  return conForma<ClubResumen>(data)
}
