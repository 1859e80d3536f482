import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function CheckoutGracias() {
  return <PaginaProxima titulo="Gracias por tu pedido" />
}
