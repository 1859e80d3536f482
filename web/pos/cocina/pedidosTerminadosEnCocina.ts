import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** The ids of the orders that wait for nothing from the kitchen. It throws when the backend does not say. */
export async function pedidosTerminadosEnCocina(
  pedidos: readonly { readonly id: string }[],
): Promise<Set<string>> {
  if (pedidos.length === 0) return new Set()
  const { data } = await clienteBackend
    .rpc('terminados_en_cocina', { p_pedidos: pedidos.map(({ id }) => id) })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return new Set(data)
}
