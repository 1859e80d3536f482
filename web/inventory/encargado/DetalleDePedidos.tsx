import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import type { PedidoEncargado } from '@/inventory/encargado/leerVentas.ts'

export function DetalleDePedidos({ pedidos }: { readonly pedidos: readonly PedidoEncargado[] }) {
  return (
    <ul className="grid gap-3 @3xl:grid-cols-2">
      {pedidos.map((pedido, i) => (
        <DetallePedido key={pedido.id} pedido={pedido} lugar={i + 1} />
      ))}
    </ul>
  )
}

interface DetallePedidoProps {
  readonly pedido: PedidoEncargado
  readonly lugar: number
}

function DetallePedido({ pedido: { created_at, items, total }, lugar }: DetallePedidoProps) {
  return (
    <li className="grid content-start gap-2 rounded-lg border bg-card p-3 text-sm">
      <div className="flex flex-wrap justify-between gap-x-3">
        <span className="font-medium">Pedido {lugar}</span>
        <span className="text-muted-foreground">{formatearFecha(created_at, 'momento')}</span>
      </div>
      <ul className="grid gap-1">
        {items.map(({ id, quantity, product_name, notes, subtotal }) => (
          <li key={id} className="flex justify-between gap-3">
            <span className="min-w-0">
              {quantity}x {product_name}
              {notes && <span className="text-muted-foreground"> ({notes})</span>}
            </span>
            <span>{formatearImporte(subtotal)}</span>
          </li>
        ))}
      </ul>
      <p className="border-t pt-2 text-right font-medium">Total: {formatearImporte(total)}</p>
    </li>
  )
}
