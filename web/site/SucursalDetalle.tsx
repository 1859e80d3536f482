import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function SucursalDetalle() {
  return <PantallaProxima titulo="Sucursal" />
}
