import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Cocina() {
  return <PantallaProxima titulo="Cocina" />
}
