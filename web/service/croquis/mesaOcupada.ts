import { pedidosAbiertosDeMesa } from '@/pos/cuentaDigital/cuentaDigital.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import type { EstadoMesa } from '@/service/mesas/estadoDeMesa.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'

/** Whether guests sit there, by the open orders. */
function mesaOcupada({ id }: Mesa, pedidos: readonly PedidoAbierto[]): boolean {
  return pedidosAbiertosDeMesa(pedidos, id).length > 0
}

/** `lista` tells whether the kitchen has finished everything that a table ordered. */
export function estadoEnPlano(
  mesa: Mesa,
  pedidos: readonly PedidoAbierto[],
  lista: (id: string) => boolean,
): EstadoMesa {
  if (lista(mesa.id)) return 'lista'
  return mesaOcupada(mesa, pedidos) ? 'ocupada' : 'libre'
}

/** How many of an area's tables are free and how many are not. */
export function conteoDeArea(
  mesas: readonly Mesa[],
  pedidos: readonly PedidoAbierto[],
): { readonly libres: number; readonly ocupadas: number } {
  const ocupadas = mesas.filter((mesa) => mesaOcupada(mesa, pedidos)).length
  return { libres: mesas.length - ocupadas, ocupadas }
}
