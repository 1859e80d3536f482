import { borrarFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { leerMesasLibres } from '@/pos/mesas/leerMesasLibres.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

/** Takes a table away once somebody has confirmed it. `pedidos` are the open orders that this device knows of. */
export async function eliminarMesa(mesa: Mesa, pedidos: readonly PedidoAbierto[]): Promise<void> {
  const seguro = await confirmar({
    titulo: `¿Eliminar Mesa ${mesa.table_number}?`,
    texto: 'Esta acción no se puede deshacer.',
    accion: 'Eliminar',
    destructiva: true,
  })
  if (!seguro) return
  try {
    // Guests may have sat down since the page was read: their account would belong to no table.
    const libres = await leerMesasLibres(mesa.branch_id)
    const esperada = pedidos.some(({ table_id }) => table_id === mesa.id)
    if (esperada || !libres.some(({ id }) => id === mesa.id)) {
      throw new Error('No se puede eliminar una mesa con pedidos activos')
    }
    const rechazo = await borrarFila('restaurant_tables', mesa.id)
    if (rechazo) throw rechazo
    avisar.exito('Mesa eliminada')
  } catch (causa) {
    avisar.error('Error', { descripcion: mensajeDeError(causa) })
  }
}
