/*
 * Words the messages about new rounds and cancelled dishes, both of which name the order through
 * `deQuien`.
 */
import { etiquetaTipoPedido } from '@/core/pedidos/etiquetaTipoPedido.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import type { CabezaDeComanda, PlatilloCancelado } from '@/kitchen/comandas/ComandaPantalla.ts'

/** What a round is called in a line of text. */
export function deQuien(
  comanda: Parameters<typeof etiquetaTipoPedido>[0] & Pick<CabezaDeComanda, 'order_number'>,
): string {
  const { corto, esMesa } = etiquetaTipoPedido(comanda)
  // A table needs no number. For other orders an empty one is filtered out, so no trailing space
  // remains.
  return esMesa ? corto : [corto, folioCorto(comanda.order_number)].filter(Boolean).join(' ')
}

export function textoDeNueva(comanda: CabezaDeComanda): string {
  // A missing round counts as the first, which is not mentioned.
  return (comanda.ronda ?? 1) > 1 ? `${deQuien(comanda)} · ronda ${comanda.ronda}` : deQuien(comanda)
}

/** Nothing when nothing was cancelled. */
export function textoDeCancelados(
  cancelados: readonly PlatilloCancelado[],
): { readonly titulo: string; readonly descripcion: string } | null {
  const [primero] = cancelados
  if (!primero) return null
  const { cantidad, item, comanda } = primero
  // The title counts all entries, but the description names only the first.
  return {
    titulo: cancelados.length > 1 ? `${cancelados.length} platillos cancelados` : 'Platillo cancelado',
    descripcion: `${cantidad}x ${item.product_name} · ${deQuien(comanda)}. Ya no lo prepares.`,
  }
}
