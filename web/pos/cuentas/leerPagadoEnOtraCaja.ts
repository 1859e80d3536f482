import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { leerConexion } from '@/core/conexion/conexion.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

/** What was paid for the account at another till, whose charge was refused: here the account looks unpaid. */
export async function leerPagadoEnOtraCaja({
  orders,
  cobrosSinRegistrar,
  cobroDeOtro,
}: CuentaAbierta): Promise<number> {
  if (cobroDeOtro || !leerConexion().enLinea) return 0
  const { data } = await clienteBackend
    .rpc('cobros_sin_registrar', { p_pedidos: orders.map(({ id }) => id) })
    .abortSignal(limiteDeEspera())
  const deAqui = new Set(cobrosSinRegistrar.map(({ op_id }) => op_id))
  const cobros = (data ?? []) as readonly { op_id: string; monto: number }[]
  const ajenos = cobros.filter(({ op_id }) => !deAqui.has(op_id))
  return redondearCentavos(ajenos.reduce((suma, { monto }) => suma + Number(monto), 0))
}
