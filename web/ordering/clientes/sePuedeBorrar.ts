import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { avisar } from '@/ui/avisos.tsx'

/** Whoever has bought something stays in the book. Says so where that is the case. */
export function sePuedeBorrar({ name, stats: { totalOrders } }: Cliente): boolean {
  if (totalOrders === 0) return true
  avisar.error('No se puede eliminar', {
    descripcion: `${name} tiene ${totalOrders} pedido(s). Puedes editar sus datos, pero no borrarlo.`,
  })
  return false
}
