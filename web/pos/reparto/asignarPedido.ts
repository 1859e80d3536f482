import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { type Entrega, leerEntregaDePedido } from '@/pos/reparto/leerEntregaDePedido.ts'

/** Somebody else has handed the order out meanwhile, or its driver has set off. */
export class EntregaCambiada extends Error {}

interface PorAsignar {
  readonly orderId: string
  readonly branchId: string
  /** Who had it when the person chose; null for nobody. */
  readonly vista: Entrega | null
}

/**
 * Gives an order to a driver, also one that is paid. A delivery that another driver had already started begins anew, where
 * the person saw that he had. It throws when it fails.
 */
export async function asignarPedido(
  { orderId, branchId, vista }: PorAsignar,
  driverId: string,
): Promise<void> {
  // He may be chosen again because the first answer got lost, and stays on his way. One who has delivered is chosen again
  // because the order has to be brought once more.
  if (vista?.driver_id === driverId && vista.status === 'en_route') return
  const suya = { driver_id: driverId, status: 'assigned' } as const
  const tabla = clienteBackend.from('delivery_assignments')
  const escritura = vista
    ? tabla.update(suya).eq('id', vista.id).eq('driver_id', vista.driver_id).eq('status', vista.status)
    : tabla.insert({ ...suya, order_id: orderId, branch_id: branchId })
  const { data, error } = await escritura.select('id').abortSignal(limiteDeEspera())
  if (error && error.code !== YA_HAY_UNA) throw error
  if (data?.length) return
  const { entrega } = await leerEntregaDePedido(orderId)
  if (entrega?.driver_id === driverId && (entrega.status === 'assigned' || entrega.status === 'en_route'))
    return
  const igual = entrega?.driver_id === vista?.driver_id && entrega?.status === vista?.status
  // A write that the policies keep from every row is no error by itself.
  throw igual ? new Error('La entrega no se puede cambiar') : new EntregaCambiada()
}

const YA_HAY_UNA = '23505'
