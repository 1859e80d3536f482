import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function EstadoPedido() {
  return <PantallaProxima titulo="Tu pedido" />
}
