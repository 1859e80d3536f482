import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Promociones() {
  return <PantallaProxima titulo="Promociones" />
}
