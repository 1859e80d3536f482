import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Baja() {
  return <PantallaProxima titulo="Promociones por correo" />
}
