import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function SeguirPedido() {
  return <PantallaProxima titulo="Sigue tu pedido" />
}
