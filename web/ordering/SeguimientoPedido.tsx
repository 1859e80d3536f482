import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function SeguimientoPedido() {
  return <PantallaProxima titulo="Tu pedido" />
}
