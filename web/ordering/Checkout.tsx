import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function Checkout() {
  return <PaginaProxima titulo="Tu pedido" />
}
