import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import type { MesaElegida } from '@/pos/ticket/Ticket.ts'
import { confirmar } from '@/ui/confirmar.tsx'

/** The table to which guests have moved, if what was composed at their old one is still for them. */
export async function esParaLosQueSeMudaron({
  table_id: id,
  restaurant_tables: mesa,
}: PedidoAbierto): Promise<MesaElegida | null> {
  if (!id || !mesa) return null
  const numero = mesa.table_number
  const seguro = await confirmar({
    titulo: `La cuenta está ahora en la Mesa ${numero}`,
    texto: 'La cambiaron de mesa mientras tomabas el pedido. ¿Es para quienes están ahí?',
    accion: `Enviar a la Mesa ${numero}`,
    regreso: 'No es para ellos',
  })
  return seguro ? { id, numero } : null
}
