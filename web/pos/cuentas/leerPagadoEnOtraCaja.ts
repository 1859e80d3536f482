import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { leerConexion } from '@/core/conexion/conexion.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

export interface PagadoEnOtraCaja {
  readonly monto: number
  /** Who took it, where only a colleague's word tells of that. */
  readonly cobro: string | null
}

/** What was paid for the account at another till, and is not booked: here the account looks unpaid. */
export async function leerPagadoEnOtraCaja({
  orders,
  cobrosSinRegistrar,
  cobroDeOtro,
}: CuentaAbierta): Promise<PagadoEnOtraCaja> {
  if (cobroDeOtro || !leerConexion().enLinea) return { monto: 0, cobro: null }
  const { data } = await rpcSeguro('cobros_sin_registrar', { p_pedidos: orders.map(({ id }) => id) })
  const deAqui = new Set(cobrosSinRegistrar.map(({ op_id }) => op_id))
  const cobros = (data ?? []) as readonly { op_id: string; monto: number; cobro: string | null }[]
  const ajenos = cobros.filter(({ op_id }) => !deAqui.has(op_id))
  return {
    monto: redondearCentavos(ajenos.reduce((suma, { monto }) => suma + Number(monto), 0)),
    cobro: ajenos.every(({ cobro }) => cobro) ? (ajenos[0]?.cobro ?? null) : null,
  }
}
