import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import type { EtiquetasDeEstado } from '@/ui/ChipEstado.tsx'

/** `lista`: the kitchen has finished everything that the table ordered. */
export type EstadoMesa = 'libre' | 'ocupada' | 'lista'

/** What the table's open orders tell; the state stored with the table may lag behind. */
export function estadoDeMesa(
  pedidos: readonly Pick<PedidoAbierto, 'id'>[],
  terminados: ReadonlySet<string>,
): EstadoMesa {
  if (pedidos.length === 0) return 'libre'
  return pedidos.every(({ id }) => terminados.has(id)) ? 'lista' : 'ocupada'
}

export const etiquetasEstadoMesa = {
  libre: { etiqueta: 'Libre', tono: 'exito' },
  ocupada: { etiqueta: 'Ocupada', tono: 'peligro' },
  lista: { etiqueta: 'Cocina lista', tono: 'info' },
} as const satisfies EtiquetasDeEstado

export const etiquetasEstadoPedido: EtiquetasDeEstado = {
  pendiente: { etiqueta: 'Pendiente', tono: 'alerta' },
  preparando: { etiqueta: 'Preparando', tono: 'info' },
  preparado: { etiqueta: 'Listo', tono: 'marca' },
  pagado: { etiqueta: 'Pagado', tono: 'exito' },
  cancelado: { etiqueta: 'Cancelado', tono: 'peligro' },
}
