/*
 * Lays out an order's bill: its lines, then what is taken off, the delivery fee and the total.
 * Deductions and fee appear only above zero. The total comes from totalDePedido and not from
 * adding up the rows shown.
 */
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { type PedidoDelCliente, totalDePedido } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import { Importe, Importes } from '@/ui/Importes.tsx'

/** All that an order's total is made of. */
export function CuentaDelPedido({ pedido }: { readonly pedido: PedidoDelCliente }) {
  const saldo = Number(pedido.club_usado ?? 0)
  // The discount includes the balance, so that is taken out to avoid showing it twice: 50 with 20
  // of balance reads as 30 and 20, while the total drops by 50. Rounding clears what subtracting
  // fractions leaves behind.
  const descuento = redondearCentavos(Number(pedido.discount_amount ?? 0) - saldo)
  const envio = Number(pedido.delivery_fee ?? 0)
  return (
    <Importes className="text-base">
      {pedido.order_items.map(({ product_name, quantity, subtotal }, lugar) => (
        <Importe
          // biome-ignore lint/suspicious/noArrayIndexKey: the same dish may stand on two lines, which keep their places
          key={lugar}
          nombre={`${quantity}× ${product_name}`}
          monto={formatearMoneda(Number(subtotal))}
        />
      ))}
      {descuento > 0 && (
        <Importe nombre="Descuento" monto={`−${formatearMoneda(descuento)}`} className="text-enfasis" />
      )}
      {saldo > 0 && <Importe nombre="Saldo" monto={`−${formatearMoneda(saldo)}`} className="text-enfasis" />}
      {envio > 0 && <Importe nombre="Envío" monto={formatearMoneda(envio)} />}
      <Importe nombre="Total" monto={formatearMoneda(totalDePedido(pedido))} destacado />
    </Importes>
  )
}
