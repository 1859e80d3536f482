import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export function PaginaMenu() {
  return <PantallaProxima titulo="Menú" />
}
