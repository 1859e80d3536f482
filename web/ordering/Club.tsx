import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Club() {
  return <PantallaProxima titulo="Club de lealtad" />
}
