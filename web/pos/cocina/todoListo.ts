import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'

/**
 * Whether an account's food can be fetched from the kitchen. One that consists of bottled beer waits for nothing there, and
 * has nothing to be fetched either.
 */
export function todoListo(
  pedidos: readonly Pick<PedidoAbierto, 'id' | 'status'>[],
  terminados: ReadonlySet<string> | null,
): boolean {
  return (
    pedidos.some(({ status }) => status === 'preparado') &&
    pedidos.every(({ id, status }) => status === 'preparado' || terminados?.has(id))
  )
}
