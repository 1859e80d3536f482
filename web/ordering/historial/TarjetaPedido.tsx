import { Bike, RotateCcw, ShoppingBag } from 'lucide-react'
import { Link } from 'react-router'
import { estadosDePedido } from '@/core/pedidos/estadosDePedido.ts'
import { useVolverAPedir } from '@/ordering/historial/useVolverAPedir.ts'
import { CuentaDelPedido } from '@/ordering/seguimiento/CuentaDelPedido.tsx'
import { fechaDePedido } from '@/ordering/seguimiento/fechaDePedido.ts'
import type { PedidoDelCliente } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import { Button } from '@/ui/Button.tsx'
import { ChipEstadoMapeado, type EtiquetasDeEstado } from '@/ui/ChipEstado.tsx'

export const ESTADOS_PEDIDO_CLIENTE: EtiquetasDeEstado = {
  ...estadosDePedido,
  preparando: { ...estadosDePedido.preparando, etiqueta: 'En preparación' },
  pagado: { ...estadosDePedido.pagado, etiqueta: 'Completado' },
}
const EN_CURSO = new Set(['pendiente', 'preparando', 'preparado'])

export function TarjetaPedido({ pedido }: { readonly pedido: PedidoDelCliente }) {
  const { id, status, order_type, created_at } = pedido
  const { ocupado, repetir } = useVolverAPedir()
  const aDomicilio = order_type === 'delivery'
  const Icono = aDomicilio ? Bike : ShoppingBag
  return (
    <article
      aria-label={`Pedido del ${fechaDePedido(created_at, true)}`}
      className="sitio-tarjeta p-5 sm:p-6"
    >
      <header className="mb-4 flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <p className="flex items-center gap-2.5 font-medium tabular-nums">
          <Icono
            role="img"
            aria-label={aDomicilio ? 'A domicilio' : 'Para recoger'}
            className="size-5 text-enfasis"
          />
          {fechaDePedido(created_at, true)}
        </p>
        <ChipEstadoMapeado estado={status} etiquetas={ESTADOS_PEDIDO_CLIENTE} />
      </header>
      <CuentaDelPedido pedido={pedido} />
      <footer className="mt-5 flex flex-wrap gap-3 *:grow sm:justify-end sm:*:grow-0">
        {EN_CURSO.has(status) && (
          <Button asChild>
            <Link to={`/pedido/${id}`}>Seguir pedido</Link>
          </Button>
        )}
        <Button variant="outline" ocupado={ocupado} onClick={() => void repetir(pedido)}>
          {!ocupado && <RotateCcw aria-hidden />}
          <span>Volver a pedir</span>
        </Button>
      </footer>
    </article>
  )
}
