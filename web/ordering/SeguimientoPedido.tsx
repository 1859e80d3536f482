import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function SeguimientoPedido() {
  return <PaginaProxima titulo="Tu pedido" />
}
