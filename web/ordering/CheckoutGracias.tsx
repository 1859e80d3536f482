import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function CheckoutGracias() {
  return <PantallaProxima titulo="Gracias por tu pedido" />
}
