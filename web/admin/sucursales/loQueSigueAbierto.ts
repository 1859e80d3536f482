import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/**
 * What a branch that closes now leaves behind, for whoever closes it: "Cajas abiertas: 1. Cuentas sin cobrar: 3." Empty
 * when there is nothing, or when it could not be read. Refused, a drawer that its cashier never counted would keep the
 * branch open for good.
 */
export async function loQueSigueAbierto(sucursal: string): Promise<string> {
  const contar = { count: 'exact', head: true } as const
  const limite = limiteDeEspera()
  const [cajas, cuentas] = await Promise.all([
    clienteBackend
      .from('cash_register_sessions')
      .select('id', contar)
      .eq('branch_id', sucursal)
      .eq('status', 'open')
      .abortSignal(limite),
    clienteBackend
      .from('orders')
      .select('id', contar)
      .eq('branch_id', sucursal)
      .not('status', 'in', '(pagado,cancelado)')
      .abortSignal(limite),
  ])
  return [
    cajas.count ? `Cajas abiertas: ${cajas.count}.` : '',
    cuentas.count ? `Cuentas sin cobrar: ${cuentas.count}.` : '',
  ]
    .filter(Boolean)
    .join(' ')
}
