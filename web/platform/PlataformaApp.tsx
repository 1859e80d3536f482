import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export default function PlataformaApp() {
  return <PantallaProxima titulo="Plataforma" />
}
