import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { leerConexion } from '@/core/conexion/conexion.ts'
import type { RenglonEnCola } from '@/pos/cola/OperacionCola.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

export type RenglonSinRegistrar = Pick<RenglonEnCola, 'nombre' | 'quantity' | 'precio_cliente'>

/** What was ordered for the account on a device that has not sent it: here it is missing on the bill. */
export async function leerRondasSinRegistrar({
  orders,
}: CuentaAbierta): Promise<readonly RenglonSinRegistrar[]> {
  if (!leerConexion().enLinea) return []
  const { data } = await rpcSeguro('rondas_sin_registrar', { p_pedidos: orders.map(({ id }) => id) })
  const rondas = (data ?? []) as readonly { renglones: readonly RenglonSinRegistrar[] | null }[]
  return rondas.flatMap(({ renglones }) => renglones ?? [])
}
