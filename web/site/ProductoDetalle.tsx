import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function ProductoDetalle() {
  return <PantallaProxima titulo="Platillo" />
}
