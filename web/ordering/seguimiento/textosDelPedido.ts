import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { zonaReconocida } from '@/core/empresa/ajusteReconocido.ts'
import { zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { avancePedido } from '@/ordering/seguimiento/avancePedido.ts'
import { totalDePedido } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import type { PedidoPorLiga } from '@/ordering/seguimiento/PedidoPorLiga.ts'

type LoQueSePaga = Pick<
  PedidoPorLiga,
  'status' | 'order_type' | 'total' | 'discount_amount' | 'paid_online' | 'por_pagar'
>

/** How an order is paid, for whoever waits for it. */
export function textoDePago(pedido: LoQueSePaga): string {
  const { paid_online, status, order_type, por_pagar } = pedido
  if (paid_online) return 'Pagado con tarjeta en línea.'
  if (status === 'cancelado') return 'No tienes que pagar nada.'
  const total = totalDePedido(pedido)
  const falta = Number(por_pagar ?? total)
  if (falta === 0) return total > 0 ? 'Ya está pagado.' : 'No tienes que pagar nada.'
  const parte = falta < total ? `: faltan ${formatearMoneda(falta)}` : ''
  return `Pago al ${order_type === 'delivery' ? 'recibir' : 'recoger'}${parte}.`
}

type LoPrometido = Pick<
  PedidoPorLiga,
  'status' | 'order_type' | 'promised_at' | 'por_confirmar' | 'branch' | 'delivery'
>

/** When it will be there, by the clock of the branch that makes it, as at the checkout; null once that says nothing any more. */
export function horaPrometida(pedido: LoPrometido): string | null {
  const { status, order_type, promised_at, por_confirmar, branch } = pedido
  const espera = status !== 'cancelado' && !por_confirmar && avancePedido(pedido).paso < 2
  if (!promised_at || !espera) return null
  const hora = formatearFecha(promised_at, {
    hour: 'numeric',
    minute: '2-digit',
    hour12: true,
    timeZone: zonaReconocida(branch?.timezone) ?? zonaHorariaEmpresa(),
  })
  return `${order_type === 'delivery' ? 'Llega' : 'Listo para recoger'} aprox. a las ${hora}`
}

/** Where to pick an order up: street and quarter, since whoever goes there knows the city. */
export function dondeSeRecoge(branch: PedidoPorLiga['branch']): string | null {
  if (!branch?.name) return null
  const calle = branch.address?.split(',').slice(0, 2).join(',')
  return `${branch.name}${calle ? ` (${calle})` : ''}`
}
