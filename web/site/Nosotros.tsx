import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Nosotros() {
  return <PantallaProxima titulo="Nosotros" />
}
