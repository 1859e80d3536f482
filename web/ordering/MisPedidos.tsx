import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function MisPedidos() {
  return <PantallaProxima titulo="Mis pedidos" />
}
