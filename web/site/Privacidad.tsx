import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function Privacidad() {
  return <PantallaProxima titulo="Aviso de privacidad" />
}
