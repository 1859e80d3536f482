import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function MisDirecciones() {
  return <PantallaProxima titulo="Mis direcciones" />
}
