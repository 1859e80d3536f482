import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Sucursales() {
  return <PantallaProxima titulo="Sucursales" />
}
