import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Contacto() {
  return <PantallaProxima titulo="Contacto" />
}
