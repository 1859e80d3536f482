import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function MiCuenta() {
  return <PantallaProxima titulo="Mi cuenta" />
}
