import { conForma } from '@/core/backend/conForma.ts'
import { type RespuestaDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import type { useEnvioUnico } from '@/core/backend/useEnvioUnico.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { CuentaVendida } from '@/inventory/cuentas/CuentaVendida.ts'

/** What was counted becomes the branch's stock. `p_visto` is the stock that the screen showed beside it. */
export function fijarStock(
  enviar: ReturnType<typeof useEnvioUnico>,
  p_ingredient: string,
  p_branch: string,
  p_nuevo: number,
  p_motivo: string | null,
  p_visto: number | null = null,
) {
  return enviar('fijar_stock', { p_ingredient, p_branch, p_nuevo, p_motivo, p_visto })
}

interface VentaEliminada {
  readonly repetido?: boolean
  readonly sin_inventario?: boolean
}

/** Deletes a sale, made up of all orders of one account, as somebody has seen it, and gives its stock back. */
export async function eliminarVenta(
  { orders, totalAmount, isClosed }: CuentaVendida,
  p_justificacion: string,
): Promise<RespuestaDeLlamada<VentaEliminada>> {
  const respuesta = await rpcSeguro('eliminar_venta', {
    p_order_ids: orders.map(({ id }) => id),
    p_justificacion,
    p_visto: { pedidos: orders.length, total: redondearCentavos(totalAmount), cobrada: isClosed },
  })
  return { ...respuesta, data: conForma<VentaEliminada | null>(respuesta.data) }
}

export function mensajeEliminarVenta(resultado: VentaEliminada | null): string {
  if (!resultado || resultado.repetido) return 'La venta ya estaba eliminada'
  return resultado.sin_inventario
    ? 'Cuenta eliminada. No había descuento de inventario registrado, el stock no cambió'
    : 'Cuenta eliminada correctamente'
}
