import { etiquetaTipoPedido } from '@/core/pedidos/etiquetaTipoPedido.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import type { CabezaDeComanda, PlatilloCancelado } from '@/kitchen/comandas/ComandaPantalla.ts'

export function textoDeNueva(comanda: CabezaDeComanda): string {
  const { corto, esMesa } = etiquetaTipoPedido(comanda)
  if (esMesa) return (comanda.ronda ?? 1) > 1 ? `${corto} · ronda ${comanda.ronda}` : corto
  return [corto, folioCorto(comanda.order_number)].filter(Boolean).join(' ')
}

/** Nothing when nothing was cancelled. */
export function textoDeCancelados(
  cancelados: readonly PlatilloCancelado[],
): { readonly titulo: string; readonly descripcion: string } | null {
  const [primero] = cancelados
  if (!primero) return null
  const { cantidad, item, comanda } = primero
  return {
    titulo: cancelados.length > 1 ? `${cancelados.length} platillos cancelados` : 'Platillo cancelado',
    descripcion: `${cantidad}x ${item.product_name} · ${etiquetaTipoPedido(comanda).corto}. Ya no lo prepares.`,
  }
}
