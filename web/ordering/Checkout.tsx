import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Checkout() {
  return <PantallaProxima titulo="Tu pedido" />
}
